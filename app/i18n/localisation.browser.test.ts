/*
 * Checks in a browser that signing in applies the user's locale and the company's texts, and that
 * signing out brings the app's own texts back. Each test starts the core on a simulated phone,
 * replaces the fetching of company texts, and runs `updateTranslations`. The `logoutComplete`
 * event stands for signing out. Locale, page attributes and runtime are shared by the tests, so
 * they are reset after each one.
 */
import { Config } from 'kxs/kxconfig';
import { computed } from 'kxs/kxobservable';
import { Translations } from 'kxs/kxtranslation';
import { SimulatedPhone } from 'platform/simulated';
import { afterEach, expect, it, vi } from 'vitest';
import { type Runtime, startCore, translation } from 'vkcore';
import { getFormTitle } from './getFormTitle.ts';
import { getBotLanguage, updateTranslations } from './localisation.ts';
import { translateLabelId } from './translate.ts';

let runtime: Runtime;

/**
 * Pass an `Error` as `texts` to make reading the company's texts fail.
 */
async function startInLanguage(locale: string, texts: Readonly<Record<string, string>> | Error = {}): Promise<void> {
  runtime = startCore(await new SimulatedPhone({ locale }).start());
  // Spying on the prototype covers whichever instance `getInstance` returns. It must happen before
  // `updateTranslations`, which fetches at once.
  const fetching = vi.spyOn(translation.TranslationMetaDataProvider.prototype, 'fetchTranslationData');
  if (texts instanceof Error) fetching.mockRejectedValue(texts);
  else fetching.mockResolvedValue(texts);
  await updateTranslations();
}

const say = (key: string) => Translations.getTranslatedString(key);

afterEach(async () => {
  vi.restoreAllMocks();
  runtime.end();
  // This bypasses `updateTranslations`, so the page's attributes don't follow and are reset
  // separately below.
  await new Promise<void>((resolve) => Config.setLocale('en', resolve));
  Object.assign(document.documentElement, { lang: 'en', dir: 'ltr' });
});

// Each row has the phone's locale, the expected start of the page's language, and the direction.
// As only the start is compared, "fr" also accepts "fr-FR". The assistant's language is "en" in
// every row, since `getBotLanguage` falls back to it.
it.each([
  ['ar-SA', 'ar', 'rtl'],
  ['fr-FR', 'fr', 'ltr'],
  ['en-IE', 'en-IE', 'ltr'],
  ['ar-AE', 'ar-AE', 'rtl'],
  ['ar-US', 'ar-US', 'rtl'],
  // The server doesn't know these languages, but the dates keep their order.
  ['bg-BG', 'en-001', 'ltr'],
  ['ga-IE', 'en-IE', 'ltr'],
])('sets the language and the direction of the page for %s', async (locale, language, direction) => {
  await startInLanguage(locale);
  await vi.waitFor(() => expect(document.documentElement.lang).toMatch(new RegExp(`^${language}`)));
  expect([document.documentElement.dir, getBotLanguage()]).toEqual([direction, 'en']);
});

it('switches a right-to-left page to left-to-right for an English user', async () => {
  // The locale is already "en" here, so only the wrong direction keeps `setLocale` from returning
  // early.
  document.documentElement.dir = 'rtl';
  await startInLanguage('en');
  await vi.waitFor(() => expect(document.documentElement.dir).toBe('ltr'));
});

it("uses the company's texts, also on screens that load later, until the user signs out", async () => {
  void Config.addStrings({ root: { testWords: { deal: 'Opportunity', won: 'Won', lost: 'Lost' } } });
  // The ending ".x" is dropped: `testWords.won.x` replaces `testWords.won`. `testWords.lost` has
  // no company text and keeps the app's.
  await startInLanguage('fr', {
    'testWords.deal': 'Deal',
    'testWords.won.x': 'Yes',
    'later.word': 'Ours',
    '.x': '',
    'none.x': 'x',
  });
  // `updateTranslations` waits at most a second for the locale, so it may resolve before the
  // switch is complete.
  await vi.waitFor(() => expect(Config.getLocale()).toBe('fr'));
  // The app adds this topic after the company's texts have arrived, as a screen that loads later
  // would. "Ours" must still win.
  void Config.addStrings({ root: { later: { word: 'The app’s' } } });
  const keys = ['testWords.deal', 'testWords.won', 'testWords.lost', 'later.word', 'none.x'];
  expect(keys.map(say)).toEqual(['Deal', 'Yes', 'Lost', 'Ours', 'none.x']);

  document.dispatchEvent(new CustomEvent('logoutComplete'));
  expect(keys.map(say)).toEqual(['Opportunity', 'Won', 'Lost', 'The app’s', 'none.x']);
});

it("updates visible texts when the company's texts arrive, and when the user signs out", async () => {
  void Config.addStrings({ root: { testWords: { deal: 'Opportunity' } } });
  const label = computed(() => translateLabelId('testWords.deal'));
  // Reading the value now lets `computed` cache it. Later reads show the new text only if a change
  // of texts invalidates that cache.
  const shown = [label.value];
  await startInLanguage('en', { 'testWords.deal': 'Deal' });
  shown.push(label.value);
  document.dispatchEvent(new CustomEvent('logoutComplete'));
  expect([...shown, label.value]).toEqual(['Opportunity', 'Deal', 'Opportunity']);
});

it("builds form titles in the language's word order, with the company's verb", async () => {
  const names = () => [getFormTitle('new', 'Kunde'), getFormTitle('edit', 'Kunde')];
  const verbs = { 'labels.new': 'Neu', 'labels.edit': 'Ändern' };
  // The company replaces the whole sentence for "new", so its word order is used: "Kunde
  // erstellen". For "edit" it changes only the verb, so the title is the verb followed by the
  // object.
  await startInLanguage('de', { 'labels.YES': 'Ja', ...verbs, 'accessibility.CREATE_VIEW': '{0} erstellen' });
  expect(names()).toEqual(['Kunde erstellen', 'Ändern Kunde']);
  document.dispatchEvent(new CustomEvent('logoutComplete'));
  // `labels.new` is the app's own again, so "new" uses the app's sentence. In English, the object
  // is also put in lower case.
  await startInLanguage('en', { 'labels.edit': 'Change' });
  expect(names()).toEqual(['New kunde', 'Change kunde']);
});

it("keeps the company's texts when the app adds its own again, and restores the app's at sign-out", async () => {
  void Config.addStrings({ root: { testWords: { deal: 'Opportunity' } } });
  await startInLanguage('en', { 'testWords.deal': 'Deal', 'testWords.sum': 'Total' });
  // `sum` is new to the app, but the company's "Total" came first and stays. After signing out,
  // "Sum" appears, so texts added while signed in aren't lost.
  void Config.addStrings({ root: { testWords: { deal: 'Opportunity', sum: 'Sum' } } });
  const keys = ['testWords.deal', 'testWords.sum'];
  expect(keys.map(say)).toEqual(['Deal', 'Total']);
  document.dispatchEvent(new CustomEvent('logoutComplete'));
  expect(keys.map(say)).toEqual(['Opportunity', 'Sum']);
});

it("uses the app's texts when the company's can't be read", async () => {
  void Config.addStrings({ root: { testWords: { deal: 'Opportunity' } } });
  // This would throw if `updateTranslations` passed the failure on instead of logging it.
  await startInLanguage('en', new Error('No store'));
  expect(say('testWords.deal')).toBe('Opportunity');
});
