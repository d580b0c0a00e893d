import { Config } from 'kxs/kxconfig';
import { computed } from 'kxs/kxobservable';
import { Translations } from 'kxs/kxtranslation';
import { SimulatedPhone } from 'platform/simulated';
import { afterEach, expect, it, vi } from 'vitest';
import { type Runtime, startCore, translation } from 'vkcore';
import { getBotLanguage, updateTranslations } from './localisation.ts';
import { nameForm } from './nameForm.ts';
import { translateLabelId } from './translate.ts';

let runtime: Runtime;

async function speak(locale: string, texts: Readonly<Record<string, string>> | Error = {}): Promise<void> {
  runtime = startCore(await new SimulatedPhone({ locale }).start());
  const fetching = vi.spyOn(translation.TranslationMetaDataProvider.prototype, 'fetchTranslationData');
  if (texts instanceof Error) fetching.mockRejectedValue(texts);
  else fetching.mockResolvedValue(texts);
  await updateTranslations();
}

const say = (key: string) => Translations.getTranslatedString(key);

afterEach(async () => {
  vi.restoreAllMocks();
  runtime.end();
  await new Promise<void>((resolve) => Config.setLocale('en', resolve));
  Object.assign(document.documentElement, { lang: 'en', dir: 'ltr' });
});

it.each([
  ['ar-SA', 'ar', 'rtl'],
  ['fr-FR', 'fr', 'ltr'],
  ['en-IE', 'en-IE', 'ltr'],
  ['ar-AE', 'ar-AE', 'rtl'],
  ['ar-US', 'ar-US', 'rtl'],
])('the page is written as in %s', async (locale, language, direction) => {
  await speak(locale);
  await vi.waitFor(() => expect(document.documentElement.lang).toMatch(new RegExp(`^${language}`)));
  expect([document.documentElement.dir, getBotLanguage()]).toEqual([direction, 'en']);
});

it('a page that began as the phone is written turns to the language that the company has chosen', async () => {
  document.documentElement.dir = 'rtl';
  await speak('en');
  await vi.waitFor(() => expect(document.documentElement.dir).toBe('ltr'));
});

it('the company has its own words, also on screens that come later, until its user signs out', async () => {
  void Config.addStrings({ root: { testWords: { deal: 'Opportunity', won: 'Won', lost: 'Lost' } } });
  await speak('fr', {
    'testWords.deal': 'Deal',
    'testWords.won.x': 'Yes',
    'later.word': 'Ours',
    '.x': '',
    'none.x': 'x',
  });
  await vi.waitFor(() => expect(Config.getLocale()).toBe('fr'));
  void Config.addStrings({ root: { later: { word: 'The app’s' } } });
  const keys = ['testWords.deal', 'testWords.won', 'testWords.lost', 'later.word', 'none.x'];
  expect(keys.map(say)).toEqual(['Deal', 'Yes', 'Lost', 'Ours', 'none.x']);

  document.dispatchEvent(new CustomEvent('logoutComplete'));
  expect(keys.map(say)).toEqual(['Opportunity', 'Won', 'Lost', 'The app’s', 'none.x']);
});

it('what the page shows already takes the company’s words', async () => {
  void Config.addStrings({ root: { testWords: { deal: 'Opportunity' } } });
  const label = computed(() => translateLabelId('testWords.deal'));
  const shown = [label.value];
  await speak('en', { 'testWords.deal': 'Deal' });
  shown.push(label.value);
  document.dispatchEvent(new CustomEvent('logoutComplete'));
  expect([...shown, label.value]).toEqual(['Opportunity', 'Deal', 'Opportunity']);
});

it('a form is called as its language puts it, and by the verb that the company has chosen', async () => {
  const names = () => [nameForm('new', 'Kunde'), nameForm('edit', 'Kunde')];
  const verbs = { 'labels.new': 'Neu', 'labels.edit': 'Ändern' };
  await speak('de', { 'labels.YES': 'Ja', ...verbs, 'accessibility.CREATE_VIEW': '{0} erstellen' });
  expect(names()).toEqual(['Kunde erstellen', 'Ändern Kunde']);
  document.dispatchEvent(new CustomEvent('logoutComplete'));
  await speak('en', { 'labels.edit': 'Change' });
  expect(names()).toEqual(['New kunde', 'Change kunde']);
});

it('the company’s words stay when the app brings its own again, and the app’s come back', async () => {
  void Config.addStrings({ root: { testWords: { deal: 'Opportunity' } } });
  await speak('en', { 'testWords.deal': 'Deal', 'testWords.sum': 'Total' });
  void Config.addStrings({ root: { testWords: { deal: 'Opportunity', sum: 'Sum' } } });
  const keys = ['testWords.deal', 'testWords.sum'];
  expect(keys.map(say)).toEqual(['Deal', 'Total']);
  document.dispatchEvent(new CustomEvent('logoutComplete'));
  expect(keys.map(say)).toEqual(['Opportunity', 'Sum']);
});

it('the app’s own words serve where the company’s can not be read', async () => {
  void Config.addStrings({ root: { testWords: { deal: 'Opportunity' } } });
  await speak('en', new Error('No store'));
  expect(say('testWords.deal')).toBe('Opportunity');
});
