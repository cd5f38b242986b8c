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

// The house's own flame while something loads.
template.system.spinner.rect1 = () => '<div class="spinner flame" role="status"><i class="fa fa-fire"></i></div>'
