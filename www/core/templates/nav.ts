/*
 * Builds the navigation bar, with home, back and brand in one list and the account, languages,
 * clock, connection states and information in another. The functions return Mustache text: icons
 * and menu frames are put in at once, while the brand, the title and the kind of visitor wait for
 * the record. `layout` calls its parts through `template.system.nav` and not `nav`, so it takes
 * what the shared tree holds at that moment, replacements included. It therefore works only after
 * the registration at the end.
 */
import { icon, textOf } from '../markup'
import { addTemplates, template } from '../templates'
import { vimo } from '../vimo'

/** A text for those who hear the page, where others see an icon. */
const spoken = (path: string): string => textOf(path, '', 'sr-only')

/**
 * The arguments go into the markup as they are, so they must be fixed texts such as '#!/account'.
 */
const item = (address: string, image: string, path: string): string =>
  `<li><a class="dropdown-item" href="${address}">${icon(image)} ${textOf(path)}</a></li>`
/** An entry to which the code binds an action by its class. */
const action = (cls: string, image: string, path: string): string =>
  `<li class="${cls}"><a class="dropdown-item" href="#">${icon(image)} ${textOf(path)}</a></li>`
const heading = (path: string): string => `<li class="dropdown-header disabled">${textOf(path)}</li>`
const divider = '<li class="divider" aria-hidden="true"></li>'

/**
 * Returns the toggle and its list side by side, without the `li` around them: the caller supplies
 * it with the class `dropdown`. `items` must be complete `li` elements, as they go straight into
 * the list.
 */
const menu = (toggle: string, items: string, cls = ''): string => /* html */ `
<a class="dropdown-toggle ${cls}" href="#" role="button" data-bs-toggle="dropdown" aria-expanded="false">${toggle}</a>
<ul class="dropdown-menu dropdown-menu-end no-collapse">${items}</ul>`
const caret = '<b class="caret"></b>'

const nav = {
  // All three account entries are built into the text, and the sections pick one when it is
  // filled. `isGuest` counts only without `userSignedIn`, so a record with both gets the signed-in
  // menu. `brand` and `title` go in unescaped and must be markup already.
  layout: (): string => /* html */ `
<ul class="nav navbar-nav vimoNav">
  <li class="navIcon navHome"><a href="#!/home">${icon('home fa-lg')}${spoken('system.nav.home')}</a></li>
  <li class="navIcon navCategories toggleCategories hidden-md hidden-lg hidden-xl">
    <a class="toggleCats menu-trigger" href="#" role="button">
      <i class="fa fa-warning text-danger branchMobileWarning" style="display: none" aria-hidden="true"></i>${icon('bars')}${spoken('categories.title')}
    </a>
  </li>
  <li class="navIcon navBack"><a href="#" role="button">${icon('chevron-left')}${spoken('system.nav.back')}</a></li>
  <li class="navBrand hidden-xs">
    <a class="brand_and_title" href="#!/home"><span class="brand hidden-sm">{{{brand}}}</span><span class="dash hidden-sm"> - </span><span class="title">{{{title}}}</span><span class="hiddentitle"></span></a>
  </li>
</ul>
<ul class="nav navbar-nav navbar-right vimoUserNav">
  {{#userSignedIn}}${template.system.nav.signedIn()}{{/userSignedIn}}
  {{^userSignedIn}}
    {{#isGuest}}${template.system.nav.isGuest()}{{/isGuest}}
    {{^isGuest}}${template.system.nav.signedOut()}{{/isGuest}}
  {{/userSignedIn}}
  ${template.system.nav.languages()}
  ${template.system.nav.clocks.defaultClock()}
  ${template.system.nav.networkInfo()}
  ${template.system.nav.batteryInfo()}
  ${template.system.nav.infos()}
</ul>`,

  // `firstname` stands in double braces, so a name with a tag in it shows as typed. The sign-out
  // entry has no address of its own: it is known by its class `vimo_signout`, here and in the
  // guest's menu.
  signedIn: (): string => /* html */ `
<li class="dropdown account-nav">${menu(
    `${icon('user')} <span class="currentUserName">{{firstname}}</span> ${caret}`,
    heading('system.nav.account.sectionTitle.account') +
      item('#!/account', 'cogs', 'system.nav.account.account') +
      item('#!/account/addresses', 'home', 'system.nav.account.addresses') +
      heading('system.nav.account.sectionTitle.orders') +
      item('#!/account/orderHistory', 'history', 'system.nav.account.orderHistory') +
      item('#!/account/savedOrders', 'heart', 'system.nav.account.savedOrders') +
      heading('system.nav.account.sectionTitle.products') +
      item('#!/account/favoriteProducts', 'heart', 'products.favoriteProducts.title') +
      divider +
      action('vimo_signout', 'sign-out', 'system.nav.account.signout'),
  )}</li>`,

  isGuest: (): string => /* html */ `
<li class="dropdown account-nav">${menu(
    `${icon('user')} ${textOf('system.nav.account.guest', '', 'currentUserName')} ${caret}`,
    action('vimo_edit_guest', 'pencil', 'system.nav.account.editGuest') +
      action('vimo_signup_guest', 'user-plus', 'system.nav.account.signup') +
      divider +
      action('vimo_signout', 'sign-out', 'system.nav.account.signout'),
  )}</li>`,

  // The class `guestAccount-nav` marks a visitor who is neither signed in nor a guest; a guest's
  // own menu has `account-nav`.
  signedOut: (): string =>
    `<li class="guestAccount-nav"><a href="#!/signin">${icon('key')} ${textOf('system.nav.account.label')}</a></li>`,

  // Looked up at each call, so `vimo.template` needs this member when the bar is drawn, not when
  // this module loads.
  languages: (): string => vimo.template.languageSelect(),

  clocks: {
    /** The clock writes the server's time into the link. */
    defaultClock: (): string => '<li class="currentTimeClock hidden-xs hidden-sm"><a></a></li>',
  },

  networkInfo: (): string =>
    `<li id="networkConnectionStatus" class="networkConnectionStatus wifiStatus-nav"><a>${vimo.template.network.wifiStatus()}</a></li>`,

  batteryInfo: (): string => `<li class="batteryStatus-nav"><a>${vimo.template.battery.statusIcon()}</a></li>`,

  // Both states of each connection are in the markup, hidden at first. The socket's are hidden by
  // an inline style and the branch's by the class `hidden`, so showing one takes a different step
  // in each case.
  infos: (): string => /* html */ `
<li id="InformationsMenuDropdown" class="dropdown about-nav">${menu(
    icon('info-circle fa-lg') + spoken('system.nav.infos'),
    item('#!/politique-de-confidentialite-et-conditions-d-utilisation', 'shield', 'system.privacy_policy.label') +
      item('#!/legal/refund-returns-and-delivery', 'truck', 'system.legal.returnanddelivery.label') +
      action('viewIconsLegend', 'leaf', 'system.legend.title') +
      item('#!/bugs', 'bug', 'bugs.title') +
      divider +
      `<li class="statusLine">${textOf('system.socketStatus.menutitle')}
        <span class="socketStatus socketOffline text-danger" style="display: none">${icon('warning')} ${textOf('system.socketStatus.socketOffline.label')}</span>
        <span class="socketStatus socketOnline text-success" style="display: none">${icon('check')} ${textOf('system.socketStatus.socketOnline.label')}</span></li>
      <li class="statusLine currentBranchInfos hidden">${textOf('system.currentBranch.menutitle')}
        <span class="branchConnexionStatus branchIsOffline text-danger hidden">${icon('warning')} ${textOf('system.socketStatus.socketOffline.label')}</span>
        <span class="branchConnexionStatus branchIsOnline text-success hidden">${icon('check')} ${textOf('system.socketStatus.socketOnline.label')}</span></li>`,
    'infoLink',
  )}</li>`,
}

addTemplates('system', { nav })

declare module '../templates' {
  interface SystemTemplates {
    nav: typeof nav
  }
}
