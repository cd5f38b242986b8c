import { addTemplates, type Theme, template } from '../templates'
import { vimo } from '../vimo'

/** The theme in use; the built-in one when the configured theme never came. */
const currentTheme = (): Theme =>
  template._themes[vimo.cfg.site.theme] ?? (template._themes['default-default'] as Theme)

/** Where the content stands in a merchant's frame. */
const marker = '{{CONTENT}}'

const base = {
  /** The whole base page, made once when the site options arrive. */
  builder(): string {
    const { extras, settings } = currentTheme()
    const wrapper = settings.elements.contentWrap.classes
    // Without a column beside the content, whom the next product is for is chosen above it in every window.
    const columns = /* html */ `
    ${extras.catsAboveAll && !extras.noCategories ? '<div class="paneCategoriesWrapper vimoCategoriesWrapper catsAboveAll col-xs-12"></div>' : ''}
    ${template.system.base.main()}
    ${extras.noSidebar ? '' : template.system.base.sidebar()}`
    return /* html */ `
<div class="vimoBaseLayout row">
  <div class="smallDevicesMenu col-xs-12 ${settings.elements.floatCart?.always ? 'inAllWindows' : 'hidden-md hidden-lg hidden-xl'}">
    <div class="smDevicesCurrentBalance col-xs-6">${template.account.currentBalance()}</div>
    <div class="smDevicesClientSelect col-xs-6"></div>
  </div>
  ${extras.noCategories ? '' : template.system.base.categories()}
  ${extras.contentWrap ? `<div id="contentWrap" class="${wrapper}">${columns}</div>` : columns}
</div>
${template.system.base.footer()}`
  },

  categories(): string {
    const { paneCategoriesWrapper, Pane_Categories } = currentTheme().settings.elements
    return /* html */ `
<div class="paneCategoriesWrapper ${paneCategoriesWrapper.classes}" role="navigation">
  <div id="Pane-Categories" class="vimoCategoriesWrapper ${Pane_Categories.classes}"></div>
</div>`
  },

  main(): string {
    const { extras, settings } = currentTheme()
    const slots = /* html */ `
<div class="defaultSpinArea"></div>
<div class="homePageSlider hidden" data-rendered="false"></div>
<div class="colwrapper"></div>`
    const frame = template.system.base.customContentWrapper()
    if (!frame.includes(marker)) vimo.log('E', `The site's own frame lacks ${marker}, which stands for the content`)
    return /* html */ `
${template.system.base.customHeader.base()}
<main class="${settings.elements.Pane_Content.classes} PaneContentWrapper">
  ${extras.noCategories || extras.catsAboveAll ? '' : '<div class="paneCategoriesWrapper vimoCategoriesWrapper"></div>'}
  <div id="Pane-Content">
    ${template.checkout.progress.base()}
    ${frame.includes(marker) ? frame.replace(marker, () => slots) : slots}
  </div>
</main>`
  },

  sidebar: (): string => /* html */ `
<aside class="vimoSidebar ${currentTheme().settings.elements.vimoSidebar.classes}">
  ${template.system.base.logo()}
  <div id="Pane-Sidebar" data-spinning="false"></div>
</aside>`,

  /** Every logo box of the page gets the logo of the site or of the chosen branch. */
  logo: (): string => '<div class="logo"><div class="logoValignHelper"></div></div>',

  footer(): string {
    const { footerNav } = currentTheme().extras
    const infos = footerLogo() + footerInfos()
    return /* html */ `
<footer id="Footer" class="row text-muted text-center">
  ${
    footerNav
      ? `<div class="container"><div class="row">
          <div class="col-md-4 col-xs-12">${infos}</div>
          <div class="footer-nav col-md-8 hidden-xs hidden-sm">${template.system.base.categories()}</div>
        </div></div>`
      : `<div class="col-xs-12">${infos}</div>`
  }
</footer>`
  },

  /** A merchant's frame around the page content. It must keep the marker, which stands for the content. */
  customContentWrapper: (): string => '<!-- content -->{{CONTENT}}',

  /** A merchant's header above the content column. */
  customHeader: {
    base: (): string => '',
    selectedAddressInfo: (): string => '',
    selectedBranchInfo: (): string => '',
    signedInCustomer: (): string => /* html */ `
<a class="vimo_signout" href="#" vimo-lang="system.nav.account.signout"></a>
<div><span vimo-lang="system.nav.account.welcome"></span> {{name}}</div>`,
    signedOutCustomer: (): string =>
      '<a class="btn btn-primary" href="#!/signin">SIGN IN</a> or <a href="#!/signup">CREATE AN ACCOUNT</a>',
    customElement1: (): string => '',
    customElement2: (): string => '',
    customElement3: (): string => '',
    customElement4: (): string => '',
  },
}

function footerLogo(): string {
  const { makerSite = '', productSite = '' } = vimo.cfg.settings ?? {}
  const online = `${vimo.cfg.cdn.system || 'assets'}/`
  return /* html */ `
<div class="sslLogo">
  <img width="80" height="80" src="{{#imgs_mobile}}assets/dist/{{/imgs_mobile}}{{^imgs_mobile}}${online}{{/imgs_mobile}}logos/{{#isRetail}}halvorix/logo_v.svg{{/isRetail}}{{^isRetail}}quellory/logo_chef.svg{{/isRetail}}" alt="{{#isRetail}}${makerSite}{{/isRetail}}{{^isRetail}}${productSite}{{/isRetail}}">
</div>`
}

const footerInfos = (): string => /* html */ `
<div class="vimoInfos">
  <div class="customFooter"><p vimo-lang="vimo.datas.options.legal.footer.custom"></p></div>
  <small>
    Quellory Online Ordering Solution <a href="#!/changelog">v.{{version}}{{#mobile}}&nbsp;Mobile{{/mobile}}</a><br>
    &copy; ${vimo.Date.get().getFullYear()} ${vimo.cfg.settings?.makerName ?? ''}<br>
    <a href="#!/politique-de-confidentialite-et-conditions-d-utilisation" vimo-lang="system.privacy_policy.label"></a><br>
    <a href="#!/legal/refund-returns-and-delivery" vimo-lang="system.legal.returnanddelivery.label"></a><br>
    <a href="#!/bugs" vimo-lang="bugs.title"></a>
  </small>
</div>`

addTemplates('system', { base })

type Base = typeof base

declare module '../templates' {
  interface TemplateTree {
    system: SystemTemplates
  }
  interface SystemTemplates {
    base: BaseTemplates
  }
  interface BaseTemplates extends Base {}
}
declare module '../config' {
  interface Settings {
    /** Name of the firm that makes the system, in the footer's notice of rights. */
    makerName?: string
    /** Addresses of the maker's and the product's web sites, the alternative texts of the footer's logo. */
    makerSite?: string
    productSite?: string
  }
}
