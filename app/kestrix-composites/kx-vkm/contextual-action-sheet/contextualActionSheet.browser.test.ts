/*
 * Drives the card menu that the page already holds, over a card built for each test. What happens
 * is read from three places: the visible rows, the calls of the callback, and the logged gestures.
 * One menu serves all cards, so each opening has to replace what the previous one left. Rows and
 * focus change late, so the helpers wait for them instead of checking once.
 */
import { observable } from 'kxs/kxobservable';
import { beforeEach, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { press, useElementPage } from '../packPage.testing.ts';
import type { ContextualActionSheetElement, MenuAction } from './index.ts';

const { show, gestures } = useElementPage();
const callback = vi.fn();
let sheet: ContextualActionSheetElement;
let card: HTMLElement;

const named = (...labels: readonly string[]) => labels.map((label) => ({ label, icon: 'edit' }));
/**
 * Has choices but no text of its own, so picking it swaps the choices and leaves the parent's
 * question on show.
 */
const series = { label: 'Series', children: { childActions: named('All', 'Later ones') } };
const deleteAction = {
  label: 'Delete',
  name: 'delete',
  children: { text: 'Sure?', childActions: [{ label: 'Yes' }, series] },
};
const respondAction = {
  label: 'Respond',
  children: { text: 'How?', hiddenParent: true, childActions: named('Accept') },
};

const open = (items: readonly MenuAction[]) => sheet.open({ items, callback, parentId: 'card_1' });

/**
 * Compares labels and question in document order. Without arguments, it waits until no row is
 * visible, which means that the menu has closed.
 */
const expectRows = (...texts: readonly string[]) =>
  vi.waitFor(() => {
    const rows = [...document.querySelectorAll('.contextual-action-sheet-label, .contextual-action-sheet-child-title')];
    expect(rows.filter((row) => row.checkVisibility()).map((row) => row.textContent.trim())).toEqual(texts);
  }, 10_000);

/**
 * Without `exact`, "A" would also match the button "Action Sheet Close".
 */
const expectFocus = (name: string) => expect.element(page.getByRole('button', { name, exact: true })).toHaveFocus();

beforeEach(async () => {
  callback.mockReset();
  card = await show('div', { id: 'card_1', innerHTML: '<button class="card-contextual-actions">Menu</button>' });
  // With a fixed position, the card's rectangle equals these numbers, so tests can calculate where
  // the menu must be. The negative z-index keeps the card beneath it.
  card.style.cssText = 'position: fixed; z-index: -1; top: 200px; left: 12px; width: 300px; height: 122px';
  const pageSheet = document.querySelector<ContextualActionSheetElement>('#contextualActionSheet');
  if (!pageSheet) throw new Error('The page has no card menu');
  sheet = pageSheet;
});

it('shows all of four actions, but only three of five until the user taps "More"', async () => {
  open(named('A', 'B', 'C', 'D'));
  await expectRows('A', 'B', 'C', 'D');
  open(named('A', 'B', 'C', 'D', 'E'));
  await expectRows('A', 'B', 'C', 'More');
  await expectFocus('A');
  // Until users can have noticed the change, taps are for "D".
  await new Promise((resolve) => setTimeout(resolve, 350));
  await press('More');
  await expectRows('A', 'B', 'C', 'D', 'E');
  // Focus goes to the first action that was cut off, at index 3, so one arrow key down reaches
  // "E".
  await expectFocus('D');
  await userEvent.keyboard('{ArrowDown}{Enter}');
  await expectRows();
  // `named('E')` is an array with one action, so here it stands for the argument list of a single
  // call.
  expect(callback.mock.calls).toEqual([named('E')]);
  expect(gestures()).toMatchObject([{ type: 'contextual_action_show_more' }]);
});

it('ignores taps while it closes', async () => {
  open(named('A', 'B', 'C', 'D', 'E'));
  await expectFocus('A');
  // This list is static, so it still holds the rows after close(). The clicks follow in the same
  // task, while the menu is closing.
  const rows = document.querySelectorAll<HTMLElement>('.contextual-action-sheet-item');
  sheet.close();
  for (const row of rows) row.click();
  await expectRows();
  expect(callback).not.toHaveBeenCalled();
  expect(gestures()).toMatchObject([{ type: 'contextual_action_cancel_selection' }]);
});

// With two rows and a height of 600, the lowest top edge is 600 - 50 - 2 * 48 = 454, which leaves
// 600 - 454 - 50 = 96 for the list. A top of 200 is below that limit and stays, with 350 for the
// list. A card at left -250 is partly outside, so the menu keeps the side margin of 12.
it.each([
  ['covers its card', 200, 12, '200px', '350px'],
  ['stays reachable if its card is at the lower edge', 570, 12, '454px', '96px'],
  ['stays reachable if its card is scrolled out at the top', -60, 12, '0px', '550px'],
  ['stays reachable if its card is scrolled out at the side', 200, -250, '200px', '350px'],
])('%s', async (_, cardTop, cardLeft, top, maxHeight) => {
  vi.stubGlobal('innerHeight', 600);
  Object.assign(card.style, { top: `${cardTop}px`, left: `${cardLeft}px` });
  open(named('A', 'B'));
  await expectRows('A', 'B');
  const styleOf = (selector: string) => document.querySelector<HTMLElement>(selector)?.style;
  const panel = styleOf('.contextual-action-sheet.sheet-open.swing-in-top-bck');
  expect([panel?.top, panel?.left, panel?.width]).toEqual([top, '12px', '300px']);
  expect(styleOf('.contextual-action-sheet-item-container')?.maxHeight).toBe(maxHeight);
});

// An action with choices reserves four rows, so the menu starts at 600 - 50 - 4 * 48 = 358 with
// 192 for its list. The narrow card makes the question wrap to more lines than fit. The menu must
// then rise until nothing in the list needs scrolling, with its lower edge still in the window.
it('moves up if a question needs more room than the menu', async () => {
  vi.stubGlobal('innerHeight', 600);
  card.style.top = '570px';
  card.style.width = '160px';
  open([{ ...deleteAction, children: { ...deleteAction.children, text: 'You can’t undo this. '.repeat(5) } }]);
  await press('Delete');
  const list = document.querySelector('.contextual-action-sheet-item-container');
  await vi.waitFor(() => {
    expect(list?.textContent).toContain('Series');
    expect(list?.clientHeight).toBe(list?.scrollHeight);
    expect(list?.getBoundingClientRect().bottom).toBeLessThanOrEqual(600);
  }, 10_000);
});

// The function and the observable are dropped when the items are copied. "Series" is missing from
// the result too: the first action picked remains the parent, and only the final choice is
// attached to it.
it('returns a plain copy of the parent action, with the chosen child', async () => {
  const actionWithObservable = { ...deleteAction, run() {}, busy: observable(false) };
  open([actionWithObservable]);
  await press('Delete');
  await expectRows('Delete', 'Sure?', 'Yes', 'Series');
  await press('Series');
  await expectRows('Delete', 'Sure?', 'All', 'Later ones');
  await press('All');
  expect(callback.mock.calls).toEqual([[{ ...deleteAction, childActionSelected: { label: 'All', icon: 'edit' } }]]);
  // Only the first step is logged, with the action's `name` rather than its label. Picking
  // "Series" adds no entry.
  expect(gestures()).toMatchObject([{ type: 'contextual_parent_action_selection', ACTION: 'delete' }]);
});

it('shows an action above its choices, unless it has `hiddenParent`', async () => {
  open([respondAction, deleteAction]);
  await press('Respond');
  await expectRows('Accept');
  sheet.close();
  // Reopens the menu while it may still be closing. Neither the choices nor the hidden parent of
  // "Respond" may carry over.
  open([respondAction, deleteAction]);
  await press('Delete');
  await expectRows('Delete', 'Sure?', 'Yes', 'Series');
});

it('shows the question of a choice, even if the action that offers the choice is hidden', async () => {
  const children = { text: 'Sure?', childActions: named('Yes', 'No') };
  open([{ ...deleteAction, children: { hiddenParent: true, childActions: [{ label: 'Whole series', children }] } }]);
  await press('Delete');
  await expectRows('Whole series');
  await press('Whole series');
  await expectRows('Whole series', 'Sure?', 'Yes', 'No');
});

// The ways to leave are functions because `sheet` is only set in `beforeEach`, after this table
// has been built.
it.each([
  ['its close button', () => press('Action Sheet Close')],
  ['a tap outside', () => page.getByRole('dialog').click({ position: { x: 3, y: 3 } })],
  ['the Escape key', () => userEvent.keyboard('{Escape}')],
  ['a call of close()', () => sheet.close()],
])('is closed by %s without an answer, and returns the focus to its card', async (_, leave) => {
  open(named('A'));
  await expectFocus('A');
  await leave();
  await expectRows();
  await expectFocus('Menu');
  expect(document.querySelector('.contextual-action-sheet.sheet-open')).toBeNull();
  expect(callback).not.toHaveBeenCalled();
  expect(gestures()).toMatchObject([{ type: 'contextual_action_cancel_selection' }]);
});

// The first tap replaces the row with the choices, and the second hits the same spot. With
// `hiddenParent`, no question comes above them, so a choice can lie right under the finger.
it('a double tap on an action with choices selects none of them', async () => {
  const late = { label: 'Running late', children: { hiddenParent: true, childActions: named('Text', 'Email') } };
  open([late]);
  await expectRows('Running late');
  await userEvent.dblClick(page.getByRole('button', { name: 'Running late', exact: true }));
  await expectRows('Text', 'Email');
  expect(callback).not.toHaveBeenCalled();
});
