/*
 * Tables of typed addresses run through the three exported functions, which read them with the
 * same parser before they compare or shorten them.
 */
import { expect, test } from 'vitest';
import { isSameServer, nameAndPortOf, registrableNameOf } from './serverName.ts';

// A URL drops the default port from its origin, so 443 matches an address without a port, while
// 8443 doesn't.
test.each([
  ['crm.test', 'https://CRM.test/home', true],
  ['crm.test', 'crm.test:443', true],
  ['crm.test', 'crm.test:8443', false],
  ['crm.company.example', 'crm.company.example.evil.example', false],
  ['crm.company.example', 'company.example', false],
  ['crm.company.example', 'crm.company.example@evil.example', false],
  ['', '', false],
])('"%s" and "%s" refer to the same server: %s', (one, other, isSame) => {
  expect(isSameServer(one, other)).toBe(isSame);
});

// "co" before a two-letter country keeps three labels instead of two. Numeric hosts keep their
// port.
test.each([
  ['crm.company.example.evil.example', 'evil.example'],
  ['crm.company.example@evil.example', 'evil.example'],
  ['https://crm.company.co.uk/home', 'company.co.uk'],
  ['company.example', 'company.example'],
  ['192.168.0.1:8443', '192.168.0.1:8443'],
  ['localhost', 'localhost'],
])('the registered name in "%s" is %s', (host, name) => {
  expect(registrableNameOf(host)).toBe(name);
});

test.each([
  ['crm.test', 'crm.test:443'],
  ['https://crm.test:8443/home', 'crm.test:8443'],
])('shows the address "%s" as %s', (host, name) => {
  expect(nameAndPortOf(host, '443')).toBe(name);
});
