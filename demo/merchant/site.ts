export const siteInfos = { name: 'Cendre & Basilic', phone: '5145550100' }

export const siteOptions: Record<string, unknown> = {
  mode: 'restaurant',
  env: 'prod',
  modes: Object.fromEntries(['Delivery', 'Carryout', 'Inhouse', 'Catering'].map((mode) => [mode, { enabled: '1' }])),
  design: { theme: 'default-default', products: { layoutMode: 'auto' } },
  menu: { guestCheckout: { enabled: '1' } },
}
