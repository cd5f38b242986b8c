// @vitest-environment node
import { expect, test } from 'vitest'
import countries from '../../public/datasets/countries.json'
import { validate } from './validate'

const cases: [keyof typeof validate, string[], string[], string?][] = [
  [
    'email',
    [
      'ann@example.com',
      'ann.lee+pizza@mail.example.co.uk',
      "o'neil@example.restaurant",
      'a1@b.ca',
      'x@xn--bcher-kva.ch',
    ],
    [
      '12345@example.com',
      'ann@example',
      'ann..lee@example.com',
      '.ann@example.com',
      'ann@-x.com',
      'ann lee@example.com',
      '',
    ],
  ],
  [
    'url',
    [
      'http://example.com',
      'https://a-b.example.ca:8080/menu/?x=1&y=2#top',
      'ftp://ann:pw@10.0.0.1/',
      'https://example.com/a/b/',
    ],
    [
      'example.com',
      'HTTP://example.com',
      'http://localhost',
      'http://0.1.1.1',
      'http://10.0.0.256',
      'http://example.com/<b>',
      'javascript:alert(1)',
    ],
  ],
  ['rfid', ['04A2b3C4', '12345678901234567890'], ['1234567', '1234 5678', '123456789012345678901']],
  ['zipCode', ['h2x 1y4', 'H2X1Y4', 'h2x-1y4'], ['12345', 'H2X1Y', 'H2X 1Y44'], countries.CA.zipcode.regex],
  ['zipCode', ['12345'], ['1234', '123456', 'H2X 1Y4'], countries.US.zipcode.regex],
  ['phone', ['1(514) 555-1234', '514 555 1234'], ['555-1234', '(014) 555-1234'], countries.CA.phone.regex],
]

test.each(cases)('%s accepts %j and refuses %j', (kind, good, bad, pattern = '') => {
  expect(good.filter((text) => !validate[kind](text, pattern))).toEqual([])
  expect(bad.filter((text) => validate[kind](text, pattern))).toEqual([])
})
