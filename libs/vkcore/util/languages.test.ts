/*
 * Checks how the user's language is chosen and mapped for each service, and how messages and times
 * are formatted with it. Tests that depend on the device's language first call start, which runs a
 * runtime on a simulated phone with that locale. The others call pure functions and need no
 * runtime.
 */
import { SimulatedPhone } from 'platform/simulated';
import { afterEach, expect, it, test } from 'vitest';
import { Runtime } from '../runtime/runtime.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';
import { CoreDateFormatter } from './coreDateFormatter.ts';
import { ICUConversionProvider } from './icuConversionProvider.ts';
import { LanguageCodeMapper } from './languageCodeMapper.ts';
import { getUserLocale, nearestServerLanguage } from './userLocale.ts';

let runtime: Runtime | undefined;
const start = async (locale: string) => {
  runtime = new Runtime(await new SimulatedPhone({ locale }).start()).start();
};
afterEach(() => runtime?.end());

// The search service has no entry for "pt-PT", so "pt" decides. "xx-YY" has no entry at all and
// stays as it is, while the server language falls back to English.
test.for([
  ['pt-BR', 'pt-BR', 'pt-BR'],
  ['pt-PT', 'pt', 'PT'],
  ['en-GB', 'en', 'US'],
  ['fi', 'fi', 'SF'],
  ['xx-YY', 'en', 'xx-YY'],
  ['', 'en', ''],
] as const)('maps "%s" to "%s" for the server and "%s" for the search service', ([tag, server, search]) => {
  expect(nearestServerLanguage(tag)).toBe(server);
  expect(LanguageCodeMapper.getMappedUserLocale(tag)).toBe(search);
});

it("prefers the user's language over the device's", async () => {
  await start('de-AT');
  expect(getUserLocale()).toBe('de');
  WebStoreFactory.getLocalStore().set('userLocale', 'fr-CA');
  expect(getUserLocale()).toBe('fr-CA');
  expect(ICUConversionProvider.getUserLocale()).toBe('fr_CA');
});

it("formats plurals and choices in the user's language", async () => {
  await start('pl-PL');
  // In Polish, 1, 3 and 5 select "one", "few" and "many". The tag has to survive as plain text.
  const string = '{count, plural, one {# dzień} few {# dni} many {# dni!} other {# dnia}} <b>';
  const format = (count: number) => ICUConversionProvider.getICUConvertedString({ string, map: { count } });
  expect([1, 3, 5].map(format)).toEqual(['1 dzień <b>', '3 dni <b>', '5 dni! <b>']);
  // The first text is malformed and the second lacks its value, so both come back unchanged.
  for (const text of ['{count, plural}', '{name}', '']) {
    expect(ICUConversionProvider.getICUConvertedString({ string: text })).toBe(text);
  }
});

it('formats times as each service expects them', () => {
  const midnight = new Date(Date.UTC(2024, 0, 2));
  expect(new CoreDateFormatter({ isElastic: true }).formatDateTime(midnight)).toBe('2024-01-02T00:00:00.000+0000');
  // Built from local parts, so the expected text is the same in every time zone.
  const local = new Date(2024, 0, 2, 3, 4, 5);
  expect(new CoreDateFormatter({ isElastic: false }).formatDateTime(local)).toBe('2024-01-02T03:04:05');
});
