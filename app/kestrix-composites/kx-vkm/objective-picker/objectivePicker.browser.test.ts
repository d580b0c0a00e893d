/*
 * Tests the picker as a user and a host see it: taps and keys go in, and the emitted events and
 * the checkboxes' states come out. Most tests use edit mode, where codes and own words are chosen;
 * the last one covers completing objectives on a record's page. The host is played by the test,
 * which assigns new items when it wants the picker to change.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { publishObjectiveCodes, sampleObjective } from '../../../dev/cards/samples/sampleObjectives.ts';
import { collectEvents, press, useElementPage } from '../packPage.testing.ts';
import type { Objective } from './index.ts';
import './index.ts';

const { show } = useElementPage();

const stripTitle = { label: 'Aims' };
/**
 * The event that a deletion must emit for the given key.
 */
const deletion = (itemKey: unknown) => [
  'objectiveDelete',
  { itemKey, action: { label: 'DELETE', name: 'delete', value: 'DELETE' }, related: stripTitle },
];

const boxes = () => page.getByRole('checkbox').elements();
/**
 * Describes each checkbox by its label and state, such as "Aims : Demo false". Without a label its
 * text is used, which includes the name of the icon.
 */
const rows = () =>
  boxes().map((box) => `${box.ariaLabel ?? box.textContent.trim().replace(/\s+/, ' ')} ${box.ariaChecked}`);
const tap = (name: string) => page.getByRole('checkbox', { name }).click();
const field = page.getByRole('textbox');
/**
 * Tapping the heading takes the focus out of an open field.
 */
const leave = () => page.getByRole('heading').click();

async function showPicker(items: readonly Objective[], isEdit = true) {
  const picker = await show('kx-vkm-objective-picker', { items, isEdit, stripTitle });
  return {
    picker,
    events: collectEvents(picker, 'objectiveAdd', 'objectiveDelete', 'objectiveEdit', 'toggleObjective'),
  };
}

test('selects a code immediately, but deselects one only when the host passes new items', async () => {
  publishObjectiveCodes('tasks', { A: 'Demo', B: 'Pricing' });
  const callBack = sampleObjective('Call back');
  const { picker, events } = await showPicker([sampleObjective('', { code: 'B' }), callBack]);
  // Codes come first, in the order of their list, then the objectives in the user's own words.
  expect(rows()).toEqual(['Aims : Demo false', 'Aims : Pricing true', 'Aims : Call back true']);

  await tap('Demo');
  await tap('Pricing');
  expect(events).toEqual([
    ['objectiveAdd', { newObjectiveText: 'Demo', newObjectiveCode: 'A' }],
    deletion({ name: 'ObjectiveCode', value: 'B' }),
  ]);
  // Pricing is still checked although its deletion was reported, because the host hasn't passed
  // items without it yet.
  expect(rows()).toEqual(['Aims : Demo true', 'Aims : Pricing true', 'Aims : Call back true']);
  picker.items = [sampleObjective('Demo', { code: 'A' }), callBack];
  await expect.poll(rows).toEqual(['Aims : Demo true', 'Aims : Pricing false', 'Aims : Call back true']);
});

test('shows codes that arrive while the user types, and selects a code if an objective has its meaning', async () => {
  // Both have a code, so neither gets a row of its own. The first appears later through the code
  // A, since its meaning is also "Demo" although its code is Z.
  const coded = [sampleObjective('', { code: 'Z', meaning: 'Demo' }), sampleObjective('Old', { code: 'GONE' })];
  await showPicker([...coded, sampleObjective('Call')]);
  expect(rows()).toEqual(['Aims : Call true']);
  await tap('Call');
  await userEvent.keyboard(' T');
  // Arrives in the middle of the word "Tom". If the row were built anew, the field would lose the
  // focus and the remaining keys.
  publishObjectiveCodes('tasks', { A: 'Demo' });
  await userEvent.keyboard('om{Enter}');
  expect(rows()).toEqual(['Aims : Demo true', 'Aims : Call Tom true']);
});

test('reports a new name with each key, but not an empty one', async () => {
  const objective = sampleObjective('Call back');
  const { events } = await showPicker([objective]);
  await tap('Call back');
  await expect.element(field).toHaveValue('Call back');
  await userEvent.clear(field);
  await userEvent.keyboard('Go{Enter}');
  // Clearing the field emits nothing, so the events are those for "G" and "Go".
  expect(events).toEqual(['G', 'Go'].map((newText) => ['objectiveEdit', { itemKey: objective.itemKey, newText }]));
  await expect.element(page.getByRole('checkbox', { name: 'Aims : Go' })).toHaveFocus();
  await expect.element(field).not.toBeInTheDocument();
});

const pressDelete = () => press('Aims: delete Call back');

// Closing a field moves the focus, which also counts as leaving it. Each case therefore has to end
// in a single deletion, not two.
test.each([
  ['its delete button', false, pressDelete],
  ['Enter in its emptied field', true, () => userEvent.keyboard('{Enter}')],
  ['leaving its emptied field', true, leave],
  ['the delete button beside its emptied field', true, pressDelete],
])('an objective is deleted exactly once by %s', async (_, isEmptied, act) => {
  const objective = sampleObjective('Call back');
  const { events } = await showPicker([objective]);
  if (isEmptied) {
    await tap('Call back');
    await userEvent.clear(field);
  }
  await act();
  expect(events).toEqual([deletion(objective.itemKey)]);
  await expect.element(field).not.toBeInTheDocument();
});

test('an objective without a key is deleted by its current text', async () => {
  const { itemKey: _, ...unsaved } = sampleObjective('Call');
  const { events } = await showPicker([unsaved]);
  await tap('Call');
  await userEvent.keyboard(' back');
  await pressDelete();
  // Typing has already emitted an edit for each key, so only the last event is the deletion. Its
  // value is the typed text, not the original "Call".
  expect(events.at(-1)).toEqual(deletion({ name: 'ObjectiveFreefmtText', value: 'Call back' }));
});

// Spaces count as a text and are added untrimmed, while an empty field adds nothing. In the last
// case, Tab moves to the delete button, which must not count as leaving the field.
test.each([
  ['Enter', 'Visit', ['Visit'], () => userEvent.keyboard('{Enter}')],
  ['leaving', '  ', ['  '], leave],
  ['Enter', '', [], () => userEvent.keyboard('{Enter}')],
  ['the delete button', 'Visit', [], () => press('Aims: discard this text')],
  ['the keyboard on the delete button', 'Visit', [], () => userEvent.keyboard('{Tab}{Enter}')],
])('%s after typing %j adds %j', async (_, typed, added, act) => {
  const { events } = await showPicker([]);
  await press('Add your own');
  await field.fill(typed);
  await act();
  // The strict comparison also fails if the detail has a newObjectiveCode that is undefined.
  expect(events).toStrictEqual(added.map((newObjectiveText) => ['objectiveAdd', { newObjectiveText }]));
  // Opening the field again must not bring back the earlier text.
  await press('Add your own');
  await expect.element(field).toHaveValue('');
});

test('on a record’s page, a tap completes an objective, and only the host can undo that', async () => {
  const items = [sampleObjective('Measure', { code: 'GONE' }), sampleObjective('Call', { isCompleted: true })];
  const { picker, events } = await showPicker(items, false);
  // Outside edit mode every item has a row in the host's order, even one whose code is in no list.
  expect(rows()).toEqual(['checkbox_off Measure false', 'check_square Call true']);
  await tap('Measure');
  await tap('Call');
  // The completed objective reports its tap too, but stays checked until the host changes it.
  expect(events).toEqual(items.map(({ itemKey }) => ['toggleObjective', { itemKey }]));
  expect(rows()).toEqual(['check_square Measure true', 'check_square Call true']);
  picker.items = [];
  // Without objectives, the picker leaves nothing on the page.
  await expect.poll(() => picker.children.length).toBe(0);
});
