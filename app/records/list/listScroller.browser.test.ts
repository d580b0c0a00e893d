/*
 * Runs a `ListScroller` in a browser, because its results depend on layout, frames and pointer
 * events. `answer` puts rows into the store under the list's key, and the list turns them into
 * cards. The `<li>` elements are fixed and don't follow the answers, so the tests read the state
 * of the cards instead. A test must create its scroller itself, as the cleanup ends it.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { actions, model, state } from 'vkcore';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { sampleRecord } from '../../common/sampleRecord.testing.ts';
import { ListScroller } from './listScroller.ts';
import { RecordList } from './recordList.ts';
import { listSource } from './rowSource.ts';
import './recordList.css';

const [key, objectName] = ['list-1', 'accounts'];
const element = document.createElement('div');
useOfflineApp();
let list: RecordList;
let scroller: ListScroller;
let rows: model.Row[];

function answer(found: model.Row[]): void {
  const page = Object.assign(new model.CollectionOfRows(), { rows: found, querySuccessful: true });
  state.store.dispatch(Object.assign(actions.fetchObjectsSuccess(key, page, { objectName }), { stage: 'final' }));
}

beforeEach(async () => {
  rows = await Promise.all(Array.from({ length: 200 }, (_, at) => sampleRecord(objectName, { PartyId: at + 1 })));
  // Fills the store before the list exists, because `fetch` does nothing below and a test reads
  // card 60 right away.
  answer(rows);
  list = new RecordList({ stateId: key, objectName, template: { itemKey: { name: 'PartyId' } } });
  list.resume({ ...listSource(key, { objectName }), fetch: () => {} }, { topIndex: 190 });
  element.innerHTML = `<ul class="record-list">${'<li></li>'.repeat(200)}</ul><div class="record-list-end"></div>`;
  document.body.append(element);
});

afterEach(() => {
  scroller.end();
  list.end();
  element.remove();
});

// For index 40, the cards from 40 - 12 = 28 to 40 + 30 = 70 are drawn.
test.each([0, 40])('draws card %i when the user returns to it in a long list', async (index) => {
  scroller = new ListScroller(element, list, () => {});
  if (index > 0) void scroller.returnTo({ index, top: 0 });
  await expect.poll(() => list.cards.items.peek()[index]?.isDrawn.peek()).toBe(true);
});

// Card 60 is beyond the 30 cards below the top. The answer moves it to index 0 without any
// scrolling, so the change of the cards must trigger the drawing.
test('draws a card from far down a long list if a search finds only its record', async () => {
  scroller = new ListScroller(element, list, () => {});
  expect(list.cards.items.peek()[60]?.isDrawn.peek()).toBe(false);
  answer(rows.slice(60, 61));
  await expect.poll(() => list.cards.items.peek().map(({ isDrawn }) => isDrawn.peek())).toEqual([true]);
});

test('a tap opens the pressed card, even if it moves before the release', async () => {
  scroller = new ListScroller(element, list, () => {});
  const [first, pressed] = element.querySelectorAll('li');
  const opened: unknown[] = [];
  element.addEventListener('click', ({ target }) => opened.push(target));
  // Pushes the pressed card down between press and release, so the pointer is no longer above it.
  pressed?.addEventListener('pointerdown', () => first?.style.setProperty('height', '200px'));
  pressed?.style.setProperty('height', '50px');
  await userEvent.click(pressed ?? element);
  await expect.poll(() => opened).toEqual([pressed]);
});

test('ignores taps for a moment after cards have moved, but not when cards are added below them', async () => {
  answer(rows.slice(0, 3));
  await expect.poll(() => list.cards.items.peek()).toHaveLength(3);
  // Created after the list has shrunk, so that the change from 200 to 3 cards can't start a pause.
  scroller = new ListScroller(element, list, () => {});
  const takesTaps = () =>
    getComputedStyle(element.querySelector('.record-list > li') ?? element).pointerEvents !== 'none';
  const seen: boolean[] = [];
  // The microtask lets the other subscribers of the same change run before the style is read.
  const end = list.cards.items.subscribe(() => queueMicrotask(() => seen.push(takesTaps())));
  answer(rows.slice(0, 4));
  await expect.poll(() => seen).toEqual([true]);
  answer(rows.slice(1, 4));
  await expect.poll(() => seen).toEqual([true, false]);
  await expect.poll(takesTaps).toBe(true);
  end();
});
