/*
 * Renders entries of the chat and checks their texts, their buttons and the events that taps emit.
 * Answers and records share the observable `isOpen`: tests set it to false while the entry is
 * shown, to check that buttons and cards no longer answer the question. The last tests build
 * records with createPeoplePayload, whose overrides turn them into an open question or into a
 * child collection.
 */
import { observable, observableArray } from 'kxs/kxobservable';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { model } from 'vkcore';
import { loadSampleDefinition, sampleRow } from '../../../dev/cards/samples/sampleItems.ts';
import { samplePeople } from '../../../dev/cards/samples/sampleRows.ts';
import { applyTheme, collectEvents, press, useElementPage } from '../packPage.testing.ts';
import type { BotMessageElement, BotMessageItem, RecordsPayload } from './index.ts';
import './index.ts';

const { show } = useElementPage();

const draw = ({ type, data, drillDown }: BotMessageItem): Promise<BotMessageElement> =>
  show('kx-vkm-bot-message', { payloadType: type, payload: data, drillDown });

const textsIn = (element: Element, selector: string) =>
  [...element.querySelectorAll(selector)].map(({ textContent }) => textContent?.trim());

test.each([
  [{ payload: 'yes', displayLabel: 'Save' }, 'Save'],
  [{ payload: 'yes', displayLabel: '' }, 'yes'],
])('shows the user’s message %j as "%s"', async (data, text) => {
  expect(textsIn(await draw({ type: 'user', data }), '.bot-bubble')).toEqual([text]);
});

test('shows an answer’s text, lines and buttons, with “Search instead” last', async () => {
  const search = { label: 'Search instead', invertColor: true };
  const scan = { label: 'Scan', displayType: 'action', icon: 'camera', invertColor: true } as const;
  const mine = { label: 'My accounts', isSavedSearch: true, value: 'my' };
  const isOpen = observable(true);
  // Both "Search instead" and "Scan" have inverted colors, but "Scan" is an action and keeps its
  // place before "My accounts". Only "Search instead" moves to the end. Among the lines, "-"
  // doesn't count as one of its own.
  const displayList = [search, scan, mine];
  const element = await draw({
    type: 'header',
    data: { payload: 'Which?', payloadList: ['a', '-', 'b'], displayList, isOpen },
  });
  expect(textsIn(element, '.bot-bubble:first-child, .bot-line')).toEqual(['Which?', 'a', 'b']);
  expect([...element.querySelectorAll('button')].map(({ ariaLabel }) => ariaLabel)).toEqual([
    'Scan',
    'My accounts',
    'Search instead',
  ]);
  const events = collectEvents(element, 'displayListSelection');
  await press('My accounts');
  // Compares by identity, since the event promises the payload's own option object and not a copy.
  expect(events[0]?.[1]).toBe(mine);

  isOpen.value = false;
  await expect.poll(() => element.querySelectorAll('button:disabled').length).toBe(3);
});

// Such an entry still has an element in the chat, which would leave a gap if it had a height.
test.each(['', 'notice'])('an entry of the type "%s" without content takes no room', async (payloadType) => {
  const element = await show('kx-vkm-bot-message', { payloadType, payload: {} });
  expect(element.offsetHeight).toBe(0);
});

async function createPeoplePayload(overrides: Partial<RecordsPayload> = {}): Promise<RecordsPayload> {
  await loadSampleDefinition();
  // Five rows for four cards, in an order of their own, so that the place of a card differs from
  // the index of its record. The second card, at place 1, has to report index 2.
  const rows = await Promise.all([7, 3, 2, 1, 4].map((Id) => sampleRow('contacts', { Id })));
  const items = observableArray(samplePeople(4));
  return {
    items,
    title: { name: 'contacts', label: 'Contacts' },
    rows: Object.assign(new model.CollectionOfRows(), { rows }),
    templateType: 'mstyle101',
    ...overrides,
  };
}

/**
 * If there's no such card, nothing is clicked, and the test fails later because the event is
 * missing.
 */
const openCard = (element: Element, index: number) =>
  element.querySelectorAll<HTMLElement>('.card-primary-item')[index]?.click();

test('a tap on a card chooses it while the question is open, and later opens its record', async () => {
  applyTheme();
  const isOpen = observable(true);
  const element = await draw({ data: await createPeoplePayload({ isOpen }), drillDown: false });
  const events = collectEvents(element, 'itemSelection', 'cardSelection');
  openCard(element, 1);
  await page.getByRole('button', { name: '#3' }).click();
  // The next tap follows at once, without waiting for the page to be drawn again. Its event must
  // already have `drillDown` true, although the entry was created with false.
  isOpen.value = false;
  openCard(element, 0);
  expect(events).toEqual([
    // The index among all records of the message.
    ['itemSelection', expect.objectContaining({ drillDown: false, index: 2 })],
    ['cardSelection', expect.objectContaining({ index: 3 })],
    ['itemSelection', expect.objectContaining({ drillDown: true, row: expect.any(model.Row) })],
  ]);
  // The numbers serve to choose a card, so they disappear once the question is closed.
  await expect.poll(() => page.getByRole('button', { name: '#3' }).elements().length).toBe(0);
});

test('events for child items include the parent record and the collection', async () => {
  // createPeoplePayload loads the definition too, but the parent row is created before that call.
  await loadSampleDefinition();
  const parentRow = await sampleRow('accounts', { PartyId: 5 });
  const childProps = { name: 'Team', label: 'Sales team' };
  const data = await createPeoplePayload({
    child: 'Team',
    childProps,
    parentRow,
    resourceName: 'accounts',
    templateType: 'mstyle131',
  });
  const element = await draw({ data, drillDown: true });
  const events = collectEvents(element, 'itemSelection', 'showMore');
  openCard(element, 0);
  await press('Show all');
  // Both events must carry these details. The label of "showMore" comes from `childProps`, so it's
  // "Sales team" and not "Contacts" from the payload's title.
  const childDetails = { isChild: 'Team', resourceName: 'accounts', parentRow, childProps };
  expect(events).toEqual([
    ['itemSelection', expect.objectContaining(childDetails)],
    ['showMore', expect.objectContaining({ ...childDetails, label: 'Sales team', rows: data.rows })],
  ]);
});
