// Stands in for the window of a card gateway: it takes every card, and charges none.
window.StripeCheckout = {
  configure: ({ token, opened, closed }) => ({
    open({ name, amount, email }) {
      const dialog = document.createElement('dialog')
      dialog.id = 'cardWindow'
      dialog.innerHTML = `<form method="dialog"><h2></h2><p></p>
        <button value="paid">Pay</button> <button value="">Close</button></form>`
      dialog.querySelector('h2').textContent = name
      dialog.querySelector('p').textContent = `${amount} cents, ${email ?? 'no email'}`
      dialog.addEventListener('close', () => {
        dialog.remove()
        if (dialog.returnValue) token({ id: `tok_${Date.now()}`, email, amount })
        closed()
      })
      document.body.append(dialog)
      dialog.showModal()
      opened()
    },
  }),
}
