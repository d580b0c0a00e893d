/*
 * Shows the element in a real browser page and checks its text, its events and the gestures it
 * logs. The rows hold observables, so a test can change a status after the element is shown and
 * wait for the text to follow. Response codes come from the shared store instead of the element's
 * properties.
 */
import { observable } from 'kxs/kxobservable';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { actions, state } from 'vkcore';
import { sampleField } from '../../../dev/cards/samples/sampleItems.ts';
import type { LayoutField } from '../../../layout/layoutField.ts';
import { collectEvents, press, useElementPage } from '../packPage.testing.ts';
import './index.ts';

const { show, gestures } = useElementPage();

const itemKey = { name: 'Id', value: observable<unknown>(7) };
/**
 * Collapses whitespace, so that the layout doesn't affect comparisons. Icon names such as
 * `caret_down` are part of the text.
 */
const textOf = ({ innerText }: HTMLElement) => innerText.replace(/\s+/g, ' ').trim();

const invitation = (code: string, rendered = true) => ({
  name: 'appointmentStatus' as const,
  responseCode: observable<LayoutField | undefined>(sampleField(code, { rendered })),
  showTimeAs: observable<LayoutField | undefined>(sampleField('Busy', { rendered })),
});

test('lists response codes that reach the store after the page is shown', async () => {
  const list = await show('kx-vkm-aggregation', { items: [invitation('ACCEPT')], itemKey });
  const events = collectEvents(list, 'respondAppointment');
  const codes = [{ LookupCode: 'REJECT', Meaning: 'Decline' }];
  // Dispatched after `show`, so the test passes only if the codes are read when the menu opens.
  state.store.dispatch(actions.fetchLovSuccess('appointments', 'ResponseCode', codes, undefined, undefined));
  await press('Accepted');
  await expect.element(page.getByRole('button', { name: 'Decline' })).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await press('Accepted');
  await press('Decline');
  // `name` and `label` both come from `Meaning`, `id` and `value` from `LookupCode`, and the icon
  // from the element's own table.
  const action = { id: 'REJECT', name: 'Decline', label: 'Decline', value: 'REJECT', icon: 'close_circle' };
  expect(events).toEqual([['respondAppointment', { action, itemKey }]]);
  // Escape calls back without an action, which logs the cancellation. Choosing a response emits
  // the event but logs no gesture of its own.
  expect(gestures().map(({ type }) => type)).toEqual([
    'detail_open_appt_respond_menu',
    'detail_appt_respond_cancel',
    'detail_open_appt_respond_menu',
  ]);
});

// An empty code or two hidden fields remove the row, so nothing is shown. DELEGATED has no
// translation, so the field's own text appears.
test.each([
  ['', true, ''],
  ['ACCEPT', false, ''],
  ['DELEGATED', true, 'DELEGATED caret_down Busy'],
])('an invitation with the response %j, rendered: %j, shows %j', async (code, rendered, text) => {
  expect(textOf(await show('kx-vkm-aggregation', { items: [invitation(code, rendered)] }))).toBe(text);
});

test('shows that a task is overdue until it is completed', async () => {
  const statusCode = observable<unknown>('NOT_STARTED');
  const items = [{ name: 'taskStatus' as const, statusCode, isTaskOverdue: observable(true) }];
  const list = await show('kx-vkm-aggregation', { items, itemKey });
  const events = collectEvents(list, 'toggleTask');
  expect(textOf(list)).toBe('information_s This task is overdue Mark as complete');
  await press('Mark as complete');
  expect(events).toEqual([['toggleTask', { itemKey }]]);
  // Changes the observable inside the row, without assigning `items` again.
  statusCode.value = 'COMPLETE';
  await expect.poll(() => textOf(list)).toBe('check Completed');
});

test('adds a recurrence above the counters, and ignores an empty list of items', async () => {
  // A counter of 0 still counts as a row. The recurrence row is left out until `recurPattern` has
  // lines, so only "Notes 0" appears at first.
  const items = [{ name: 'NoteCount', label: 'Notes', value: 0 }, { name: 'recurPattern', rendered: true } as const];
  const list = await show('kx-vkm-aggregation', { items });
  expect(textOf(list)).toBe('Notes 0');
  list.recurPattern = ['Weekly', 'Until June'];
  // An empty list leaves no visible rows, so the counter stays, while the recurrence is read
  // straight from `recurPattern`.
  list.items = [];
  await expect.poll(() => textOf(list)).toBe('Weekly Until June Notes 0');
});
