/*
 * Checks which bundle is chosen for a locale of the framework, and what happens when loading
 * fails. The locale and the log writer are global, so both are reset after each test. Loaded
 * bundles stay cached by id and locale, which is why the two tests use different ids.
 */
import { afterEach, expect, test } from 'vitest';
import { Config } from '../kernel/l10n/config.ts';
import { Logger } from '../kernel/logger.ts';
import { loadTranslationBundles } from './translationBundles.ts';

const useLocale = (locale: string) => new Promise<void>((resolve) => Config.setLocale(locale, resolve));

afterEach(() => {
  Logger.option('writer', undefined);
  return useLocale('en');
});

test.each([
  ['de-AT', 'de'],
  ['zh-TW', 'zh-Hant'],
  ['zh', 'zh-Hans'],
  ['iw', 'he'],
  ['nb-NO', 'nb'],
  ['xx', null],
])('the locale %s uses the texts for %s (null: the default texts)', async (locale, expected) => {
  await useLocale(locale);
  const { texts } = await loadTranslationBundles({ texts: async (locale) => ({ locale }) });
  expect(texts?.locale).toBe(expected);
});

test('uses English texts if loading fails, and tries again for the next element', async () => {
  const messages: unknown[] = [];
  const write = (...parts: readonly unknown[]) => void messages.push(parts);
  Logger.option('writer', { error: write, warn: write, info: write, log: write });
  await useLocale('de');
  let isOnline = false;
  const load = async (locale: string | null) => {
    // A null locale still succeeds, so the fallback to the default texts works while "de" fails.
    if (locale && !isOnline) throw new Error('offline');
    return { locale };
  };
  expect(await loadTranslationBundles({ late: load })).toEqual({ late: { locale: null } });
  expect(messages).toHaveLength(1);
  isOnline = true;
  // The failed promise has left the cache, so the same id and locale are loaded again.
  expect(await loadTranslationBundles({ late: load })).toEqual({ late: { locale: 'de' } });
});
