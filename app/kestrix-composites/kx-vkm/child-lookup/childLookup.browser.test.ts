/*
 * Renders the element with two sample people and with none, and compares its visible text. An
 * empty collection must hide the title as well as the names.
 */
import { expect, test } from 'vitest';
import { samplePeople } from '../../../dev/cards/samples/sampleRows.ts';
import { useElementPage } from '../packPage.testing.ts';
import './index.ts';

const { show } = useElementPage();

test.each([
  [2, 'Invitees\nAoife Brennan\nTomasz Zielinski'],
  [0, ''],
])('with %i children, shows %j', async (count, text) => {
  const lookup = await show('kx-vkm-child-lookup', { items: samplePeople(count), stripTitle: { label: 'Invitees' } });
  expect(lookup.innerText).toBe(text);
});
