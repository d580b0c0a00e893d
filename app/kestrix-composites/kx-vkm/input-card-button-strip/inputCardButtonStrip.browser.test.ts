/*
 * Checks what the strip reports and stores when its buttons are tapped, and that it follows the
 * record without reporting anything itself. fieldOf offers the codes A, B and C, while tap and
 * chosen identify the buttons by accessible names such as "Kind : Kind B".
 */
import { observableArray } from 'kxs/kxobservable';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { collectEvents, useElementPage } from '../packPage.testing.ts';
import { makeField } from '../shared/field/formField.testing.ts';
import './index.ts';

const { show } = useElementPage();

const fieldOf = (value: unknown) =>
  makeField('Kind', value, {
    lovData: observableArray<unknown>(['A', 'B', 'C'].map((code) => ({ LookupCode: code, Meaning: `Kind ${code}` }))),
  });
const chosen = () =>
  page
    .getByRole('checkbox', { checked: true })
    .all()
    .map((box) => box.element().ariaLabel);
const tap = (code: string) => page.getByRole('checkbox', { name: `Kind : Kind ${code}` }).click();

// The columns are the mode, further properties, taps, reported values and the field's value at the
// end. In "multi" mode, taps on B, A and B report "A,B", "B" and "(none)", but the field stays at
// A because this mode only reports. With disableDeselect, the first tap on A reports nothing
// there, as A is the only choice, whereas "single" mode reports A again.
it.each([
  ['single', {}, ['B', 'B'], ['B', '(none)'], '(none)'],
  ['single', { disableDeselect: true }, ['A'], ['A'], 'A'],
  ['multi', {}, ['B', 'A', 'B'], ['A,B', 'B', '(none)'], 'A'],
  ['multi', { disableDeselect: true }, ['A', 'B', 'A'], ['A,B', 'B'], 'A'],
] as const)('in %s mode with %j, taps on %j report %j', async (mode, properties, taps, expected, current) => {
  const item = fieldOf('A');
  const events = collectEvents(
    await show('kx-vkm-input-card-button-strip', { item, mode, ...properties }),
    'valueChange',
  );
  for (const code of taps) await tap(code);
  expect(events.map(([, detail]) => detail)).toEqual(
    expected.map((value) => ({ name: 'Kind', value, userActionUpdate: true })),
  );
  expect(item.value.peek()).toBe(current);
});

it('follows later changes of the record', async () => {
  const item = fieldOf('(none)');
  const events = collectEvents(await show('kx-vkm-input-card-button-strip', { item }), 'valueChange');
  expect(chosen()).toEqual([]);
  // The mode is "single" by default, but a value with a comma still marks several buttons, because
  // the strip splits the field's value in both modes.
  item.value.value = 'B,C';
  await expect.poll(chosen).toEqual(['Kind : Kind B', 'Kind : Kind C']);
  expect(events).toEqual([]);
});

it('rejects an unknown mode', async () => {
  const strip = await show('kx-vkm-input-card-button-strip', { item: fieldOf('A') });
  // Reflect.set avoids the compile-time check of the mode. The rejected value leaves the previous
  // one in place.
  expect(() => Reflect.set(strip, 'mode', 'triple')).toThrow('triple');
  expect(strip.mode).toBe('single');
});
