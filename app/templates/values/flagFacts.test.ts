/*
 * Checks how flags are turned into text and when a flag counts as off, first for plain values and
 * then for codes with a list of values. Both functions get the same field, and `showFlagAsText`
 * must leave it usable for `isFlagOff`, which needs the raw value and the display type.
 */
import { unwrap } from 'kxs/kxobservable';
import { SimulatedPhone } from 'platform/simulated';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Runtime } from 'vkcore';
import { startOffline } from '../../common/offlineApp.testing.ts';
import { sampleField } from '../../dev/cards/samples/sampleItems.ts';
import { fillField } from '../fill/fillField.ts';
import { isFlagOff, showFlagAsText } from './flagFacts.ts';
import { ListsOfValues } from './listsOfValues.ts';

let runtime: Runtime;
beforeAll(async () => {
  runtime = await startOffline(new SimulatedPhone());
});
afterAll(() => runtime.end());

// The last column tells whether the field counts as a flag that is off.
test.each([
  ['boolean', true, 'Yes', false],
  ['boolean', 'N', 'No', true],
  ['boolean', false, 'No', true],
  ['boolean', null, null, false],
  ['text', 'N', 'N', false],
])('shows a %s with the value %j as %j', (rawDisplayType, value, answer, isOff) => {
  const field = sampleField(value, { rawDisplayType });
  expect([unwrap(showFlagAsText(field).value), isFlagOff(field)]).toEqual([answer, isOff]);
});

// The meaning "Nein" differs from the raw value "N", so it's kept instead of the app's own "No".
// Whether the flag is off still depends on the code.
test.each([
  ['Y', 'Ja', false],
  ['N', 'Nein', true],
])('shows a flag with the code %j as %j if its list of values has that text', (code, answer, isOff) => {
  const field = { name: 'Value', rawDisplayType: 'boolean', isLov: true, showLabel: true, hidden: false };
  const data = [
    { LookupCode: 'Y', Meaning: 'Ja' },
    { LookupCode: 'N', Meaning: 'Nein' },
  ];
  fillField(field, { objectType: 'samples', values: { Value: code }, lovs: new ListsOfValues({ Value: { data } }) });
  expect([unwrap(showFlagAsText(field).value), isFlagOff(field)]).toEqual([answer, isOff]);
});
