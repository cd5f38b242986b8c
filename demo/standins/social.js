// Stands in for the script that signs people in at social networks: asks who somebody is there.
;(() => {
  // Each key is both the label of a button and the way back to its person, so it must read the
  // same as markup and as text.
  const people = {
    'Maxime, who has linked his account': {
      id: '1001',
      email: 'maxime@example.net',
      first_name: 'Maxime',
      last_name: 'Côté',
    },
    'Camille, who has an account here': {
      id: '1002',
      email: 'camille@example.com',
      first_name: 'Camille',
      last_name: 'Tremblay',
    },
    'Zoé, who is new': {
      id: '1003',
      email: 'zoe@example.net',
      first_name: 'Zoé',
      last_name: 'Lavoie',
      birthday: '02/11/1996',
    },
    'Somebody without an e-mail address': { id: '1004', first_name: 'Théo' },
  }
  // The event's name is ignored, and a function added twice is called once.
  const listeners = new Set()
  // Undefined until somebody is chosen and again after `logout`; `read` then gives an empty
  // object.
  let person

  globalThis.socialLogin = {
    init() {},
    on: (_event, heard) => listeners.add(heard),
    off: (_event, heard) => listeners.delete(heard),
    read: async () => ({ ...person }),
    async logout() {
      person = undefined
    },
    login: (network) =>
      new Promise((resolve, reject) => {
        const dialog = document.createElement('dialog')
        const choices = Object.keys(people).map((name) => `<button class="btn btn-default btn-block">${name}</button>`)
        dialog.innerHTML = `<form method="dialog"><h3>Who are you there?</h3>${choices.join('')}<button class="btn btn-link" value="none">Never mind</button></form>`
        document.body.append(dialog)
        dialog.addEventListener('click', ({ target }) => {
          // A click beside the choices, or on "Never mind", finds nobody and keeps the former
          // person.
          person = people[target.textContent] ?? person
          if (target.value === 'none') reject(new Error('Login has been cancelled'))
          else if (people[target.textContent]) {
            // Code that awaits `login` continues only after this handler, so the listeners hear
            // first. The person is already set, so a listener can call `read`.
            resolve()
            for (const heard of listeners) heard({ network, authResponse: { access_token: `token-${person.id}` } })
          }
        })
        dialog.addEventListener('close', () => dialog.remove())
        dialog.showModal()
      }),
  }
})()
