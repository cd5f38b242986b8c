const week = (start: number, end: number): unknown[] =>
  Array.from({ length: 7 }, () => ({ status: 'open', rows: [{ enabled: '1', start, end }] }))

const mode = (leadtime: number) => ({ enabled: 'true', leadtime, hours: week(660, 1380), preOrder: { delay: 'none' } })

const id = '5b1f0c52-7c1e-4a41-9c36-0d1f5a3e0001'

export const branches: Record<string, { id: string }> = {
  [id]: {
    id,
    name: 'Plateau',
    master: 'demo',
    timezone: 'America/Toronto',
    online: true,
    enabled: 1,
    health: 'OK',
    setup: 'Completed',
    phone: '5145550101',
    address: {
      stnumber: '4210',
      street: 'avenue du Mont-Royal Est',
      city: 'Montréal',
      state: 'QC',
      zipcode: 'H2H 1X1',
      country: 'CA',
      lat: 45.5337,
      lng: -73.5756,
    },
    configs: { modes: { Delivery: mode(45), Carryout: mode(20), Inhouse: mode(15), Catering: mode(180) } },
  } as { id: string },
}
