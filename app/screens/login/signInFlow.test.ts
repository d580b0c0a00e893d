/*
 * Checks which sign-in flow is chosen when single circumstances differ from a common set of
 * defaults.
 */
import { expect, test } from 'vitest';
import { type Circumstances, chooseSignInFlow, type SignInFlow } from './signInFlow.ts';

const defaults: Circumstances = {
  needsHost: false,
  link: undefined,
  isOnline: true,
  isLocalAuthSetUp: false,
  hasSignedIn: true,
  hasSignedOut: false,
};
const link = 'vkm://?host=crm.test';

// Rows with two changes pin the order of the checks: needsHost wins over a link, and a link wins
// over being offline. A text without a host parameter, or one that isn't a URL, counts as no link,
// so the defaults lead to "online".
test.each<[SignInFlow, Partial<Circumstances>]>([
  ['hostPage', { needsHost: true, link }],
  ['link', { link }],
  ['link', { link, isOnline: false }],
  ['online', { link: 'vkm://?entity=accounts&key=ghost' }],
  ['online', { link: 'host=crm.test' }],
  ['online', { hasSignedIn: false }],
  ['biometric', { isLocalAuthSetUp: true }],
  ['offline', { isOnline: false, isLocalAuthSetUp: true }],
  ['offlineWithoutSignIn', { isOnline: false, hasSignedIn: false }],
  ['offlineWithoutSignIn', { isOnline: false, hasSignedOut: true }],
])('chooses the sign-in flow "%s" for %o', (flow, change) => {
  expect(chooseSignInFlow({ ...defaults, ...change })).toBe(flow);
});
