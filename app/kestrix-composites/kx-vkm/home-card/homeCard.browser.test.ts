/*
 * Runs the home card in a browser, feeds it items, and checks the text it shows and the events it
 * raises. `itemOf` turns plain values into rows of the setting's resource, `show` puts a card on
 * the page and collects its event details, and `press` clicks a button by its accessible name. The
 * tests share one host element, which `show` refills and `afterEach` takes off the page. The card
 * updates asynchronously, so a test has to poll for a new text before it acts on it.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { services } from 'vkcore';
import { useOfflineApp } from '../../../common/offlineApp.testing.ts';
import { sampleRecord } from '../../../common/sampleRecord.testing.ts';
import { encodeBase64 } from '../../../shell/formatting/base64.ts';
import type { Values } from '../../../templates/record.ts';
import type { CardSetting, HomeCardItem, HomeCardProperties } from './index.ts';
import './index.ts';

const host = document.createElement('div');
host.dataset.kxBindingProvider = 'none';
const app = useOfflineApp();

beforeEach(() => {
  // The euro signs that the first test waits for depend on this currency.
  const ProfileOptions = 'QHT_COMMON_CORPORATE_CURRENCY:EUR';
  services.UserSettingsProvider.getInstance().setUserSettings({ UserName: 'kim', ProfileOptions });
});
afterEach(() => host.remove());
async function itemOf(cardSetting: CardSetting, ...records: readonly Values[]): Promise<HomeCardItem> {
  const rows = await Promise.all(records.map((values) => sampleRecord(cardSetting.resource, values)));
  return { data: { cardSetting, rows: { rows, querySuccessful: true } } };
}

/**
 * Sets the properties before the element joins the page, because `resourceName` and `showHideView`
 * are read once. Both kinds of event go into one array, so tests can also check their order.
 * `text` retries each assertion for up to ten seconds.
 */
function show(properties: HomeCardProperties) {
  const card = Object.assign(document.createElement('kx-vkm-home-card'), properties);
  const eventDetails: unknown[] = [];
  for (const type of ['cardAction', 'cardButtonAction']) {
    card.addEventListener(type, (event) => event instanceof CustomEvent && eventDetails.push(event.detail));
  }
  host.replaceChildren(card);
  document.body.append(host);
  return { card, raised: eventDetails, text: expect.poll(() => card.textContent, { timeout: 10_000 }) };
}

const press = (name: string | RegExp) => userEvent.click(page.getByRole('button', { name }));

test('a card replaces its skeleton, updates with its items, and keeps its type', async () => {
  // `findAmount` sums a plain opportunity query for this exact field id. With another id, the card
  // would have no amount to wait for.
  const aggregationField = [{ id: 'PrimaryRevenue.RevnAmount', name: 'Revenue' }];
  const setting = { resource: 'opportunities', queryName: 'open', aggregationField };
  const { card, raised, text } = show({ resourceName: 'opportunities', skeleton: true });
  await expect.poll(() => card.querySelector('.home-card-skeleton')).not.toBeNull();
  card.item = await itemOf(setting, { Revenue: 100, CrmConversionRate: 1.5 }, { Revenue: 50 });
  card.skeleton = false;
  await text.toContain('€150');
  expect(card.querySelector('.home-card-skeleton')).toBeNull();
  // The name is the label from `pipelineCard`: its spoken title, then the count of the two rows.
  await press('Opportunities Pipeline Card, 2 opportunities');
  expect(raised).toEqual([{ type: 'opportunities', header: 'Pipeline', card: setting }]);

  const button = card.querySelector('button');
  // The new setting says "tasks", but the type was read from the first properties. The card
  // therefore still shows revenue, and its button stays the same DOM node.
  card.item = await itemOf({ ...setting, resource: 'tasks' }, { Revenue: 7, CrmConversionRate: 1 });
  await text.toContain('€7');
  expect(card.querySelector('button')).toBe(button);
});

test('opens the calendar only by its link if there is no appointment, and shows the meaning of a type when it arrives', async () => {
  const setting = { resource: 'appointments' };
  const { card, raised, text } = show({ item: await itemOf(setting) });
  await userEvent.click(page.getByText('No upcoming appointments'));
  await press('Open the calendar');
  // Finding the tags in `textContent` proves that the subject is shown as text. Parsed as HTML, it
  // would leave just "Walk".
  card.item = await itemOf(setting, { Subject: '<b>Walk</b>', ActivityTypeCode: 'CALL' });
  await text.toContain('<b>Walk</b>');
  // Until this list arrives, the card leaves the type out instead of showing the code "CALL".
  card.lovData = { ActivityTypeCode: [{ LookupCode: 'CALL', Meaning: 'Phone call' }] };
  await text.toContain('Phone call');
  await press('Show all appointments');
  await press(/^Appointments that need attention card/);
  const commonDetail = { type: 'appointments', header: 'Appointments' };
  const listDetail = { ...commonDetail, renderList: true };
  // Both links ask for the list, and the card itself passes its setting. The first click, on the
  // message of the empty card, adds no entry.
  expect(raised).toEqual([listDetail, listDetail, { ...commonDetail, card: setting }]);
});

const suggestions = { resource: 'salesSuggestions' };
/**
 * The payload is JSON in Base64. Its alias "tasks", not its resource "activities", comes back as
 * `userActionResource` in the item key.
 */
const suggestion = (SalesSuggestionId: number, RecipientResponseCode: string) => {
  const payload = { resource: 'activities', alias: 'tasks', userActionData: { Subject: `Call ${SalesSuggestionId}` } };
  return { SalesSuggestionId, RecipientResponseCode, Suggestion: encodeBase64(JSON.stringify(payload)) };
};

test('a dismissed suggestion disappears at once, and the next one shows the card again', async () => {
  const { card, raised, text } = show({ item: await itemOf(suggestions, suggestion(1, 'NEW'), suggestion(2, 'NEW')) });
  await press('Act on this');
  await press('Dismiss');
  await expect.poll(() => card.checkVisibility()).toBe(false);
  const itemKey = { value: { name: 'SalesSuggestionId', value: 1, userActionResource: 'tasks' } };
  // A partial match, since `action` has further members besides `id`.
  expect(raised).toMatchObject(['actOnSuggestion', 'dismissSuggestion'].map((id) => ({ action: { id }, itemKey })));

  // The first suggestion is no longer open, so the second takes its place and the hidden card
  // appears again.
  card.item = await itemOf(suggestions, suggestion(1, 'DISMISSED'), suggestion(2, 'NEW'));
  await text.toContain('Call 2');
  card.item = await itemOf(suggestions);
  await expect.poll(() => card.checkVisibility()).toBe(false);
});

test.each([
  ['salesSuggestions', 'No recommendations right now'],
  ['lumafact', 'No news about your customers right now'],
])('while users choose their cards, the card "%s" is shown even without content', async (resourceName, message) => {
  // No item is set either. Without `showHideView`, both builders would return undefined.
  await show({ resourceName, showHideView: true }).text.toContain(message);
});

test('a tap on a news item opens its web page, and “Show all” opens the list', async () => {
  const cardSetting = { resource: 'lumafact' };
  // News items hold their setting beside `homeObject` instead of in `data`.
  const newsAt = (url: string) => ({
    cardSetting,
    homeObject: { data: { entries: [{ title: 'Plant opens', url, sources: [{ object_type: 'news' }] }] } },
  });
  const { card, raised } = show({ resourceName: 'lumafact', item: newsAt('https://news.example/1') });
  await userEvent.click(page.getByRole('link', { name: 'Plant opens' }));
  // An address of this kind yields no link, so the headline loses its `href` and the next click
  // opens nothing. The list of opened links below therefore still has one entry.
  card.item = newsAt('vkm://settings');
  await expect.poll(() => card.querySelector('a')?.hasAttribute('href')).toBe(false);
  await userEvent.click(page.getByText('Plant opens'));
  await press('Show all (1)');
  await expect.poll(() => app.phone.links.opened).toEqual(['https://news.example/1']);
  expect(raised).toEqual([{ type: 'lumafact', header: 'Company news', card: cardSetting }]);
});
