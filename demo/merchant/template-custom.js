// The merchant's own templates: a function at its key takes the place of the client's.
template._customLoaded = true

// A line above the content of every page.
template.system.base.customHeader.base = () => `
  <div id="customHeader" class="col-xs-12">
    <p class="tagline">
      <span lang-show-if="en_CA">Wood-fired pizza, baked to order</span>
      <span lang-show-if="fr_CA">Pizza au feu de bois, cuite sur commande</span>
    </p>
  </div>`

// The networks at which a customer can sign in, below all else of his own page.
const accountPage = template.account.base
template.account.base = () => accountPage() + template.account.social.accounts.base()

// The house's own flame while something loads.
template.system.spinner.rect1 = () => `
  <div class="spinner flame" role="status">
    <svg viewBox="0 0 24 24" fill="currentColor" aria-hidden="true">
      <path d="M12.6 1.5c.9 4.6 6.4 6.7 6.4 12.8a7 7 0 0 1-14 0c0-3.2 1.9-4.6 2.3-7.6 1.8.9 2.6 2.2 2.7 3.7 2-2.4 2.9-5.4 2.6-8.9Z"/>
    </svg>
  </div>`
