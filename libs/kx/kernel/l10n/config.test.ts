/*
 * Checks how texts for a locale are merged, and how `Config` switches to them while loading takes
 * time. Deferred promises hold back a load, so that a test can act before it ends. `Config` is
 * shared, so each test ends with a switch back to English and the removal of its texts.
 */
import { afterEach, expect, test } from 'vitest';
import { Config } from '../../ids/kxconfig.ts';
import { loadBundle } from '../../ids/kxL10n.ts';
import { Logger } from '../../ids/kxlogger.ts';
import { Translations } from '../../ids/kxtranslation.ts';
import { Deferred } from '../deferred.ts';

const switchTo = (locale: string) => new Promise<void>((resolve) => Config.setLocale(locale, resolve));

afterEach(async () => {
  await switchTo('en');
  delete Config.getConfigBundle().configTest;
});

const makeLoader = (text: object) => () => Promise.resolve(text);

// Later tags override earlier ones. For pt_BR, `pt` is merged first and then `pt-BR`. For zh-HK,
// the likely script is Hant, so `zh-Hant` wins, while plain zh implies Hans and finds only `zh`.
// Merging copies the groups, so the root stays unchanged.
test.each([
  ['en-GB', 'root'],
  ['pt_BR', 'pt-BR'],
  ['pt-PT', 'pt'],
  ['zh-HK', 'zh-Hant'],
  ['zh', 'zh'],
])('loads texts for %s from %s, and missing ones from more general locales', async (locale, expected) => {
  const locales = Object.fromEntries(
    ['pt', 'pt-BR', 'zh', 'zh-Hant'].map((tag) => [tag, makeLoader({ group: { from: tag } })]),
  );
  const bundle = { root: { group: { from: 'root', always: 'kept' } }, locales };
  expect(await loadBundle(bundle, locale)).toEqual({ group: { from: expected, always: 'kept' } });
  expect(bundle.root.group.from).toBe('root');
});

// The current texts are copied as soon as the switch is requested. `help` was written before, so
// it equals the copy and is replaced, here by the English text because German has none. `close`
// differs from the copy and is kept.
test('switches texts to the new locale, except those that the application changes while they load', async () => {
  const german = new Deferred<object>();
  await Config.addStrings({
    root: { configTest: { save: 'Save', close: 'Close', help: 'Help' } },
    locales: { de: () => german.promise },
  });
  const group = Translations.getResource('configTest');
  Object.assign(group ?? {}, { help: 'written before' });
  const switched = switchTo('de-DE');
  Object.assign(group ?? {}, { close: 'Beenden' });
  expect(Config.getLocale()).toBe('en');
  german.resolve({ configTest: { save: 'Speichern', close: 'Schließen' } });
  await switched;
  expect(Config.getLocale()).toBe('de-DE');
  expect(group).toEqual({ save: 'Speichern', close: 'Beenden', help: 'Help' });
  expect(Translations.getTranslatedString('kx-message.error')).toBe('Error');
});

// When `fr` has finally loaded, `it` is the last requested locale, so neither the data nor the
// callback of `fr` is used.
test('uses the last requested locale, also for followers that are added later', async () => {
  const used: string[] = [];
  const slow = new Deferred<void>();
  await Config.followLocale(async (locale) => {
    if (locale === 'fr') await slow.promise;
    return () => void used.push(locale);
  });
  const called: string[] = [];
  Config.setLocale('fr', () => void called.push('fr'));
  await switchTo('it');
  slow.resolve();
  await Config.followLocale(async (locale) => () => void used.push(`late ${locale}`));
  expect([used, called, Config.getLocale()]).toEqual([['en', 'it', 'late it'], [], 'it']);
});

// An invalid tag makes `Intl` throw before anything is loaded. `setLocale` logs this instead of
// throwing, and a wrongly called callback would resolve the promise with other content.
test('keeps the current locale and logs an error if a locale is invalid', async () => {
  const logged = new Deferred<unknown[]>();
  const options = Logger.option();
  Logger.option('writer', { error: (...message) => logged.resolve(message) });
  Config.setLocale('not a locale', () => logged.resolve(['called back']));
  expect(await logged.promise).toMatchObject([{}, 'not a locale', { name: 'RangeError' }]);
  Logger.option(options);
  expect(Config.getLocale()).toBe('en');
});
