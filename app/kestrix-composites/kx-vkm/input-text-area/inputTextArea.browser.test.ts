/*
 * Tests the multi-line field with real typing, for plain text and for encoded attachments. Both
 * the stored value and the visible text are checked, because for attachments they differ. Timing
 * matters too: text is reported during typing as well as on leaving the field.
 */
import { expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { encodeBase64 } from '../../../shell/formatting/base64.ts';
import { collectEvents, useElementPage } from '../packPage.testing.ts';
import { makeField } from '../shared/field/formField.testing.ts';
import './index.ts';

const { show } = useElementPage();

// The columns are the type, the initial value and what is stored after typing. An attachment is
// trimmed and then encoded, so the spaces around `Grüße` are lost, while a string keeps them.
it.each([
  ['attachment', encodeBase64('Hallo'), 'R3LDvMOfZQ=='],
  ['string', 'Hallo', '  Grüße  '],
])('shows and stores a text of the type "%s" in its own format', async (type, value, storedValue) => {
  const item = makeField('Notes', value, { type });
  const events = collectEvents(await show('kx-vkm-input-text-area', { item }), 'valueChange');
  const input = page.getByRole('textbox', { name: 'Notes' });
  await expect.element(input).toHaveValue('Hallo');
  await userEvent.fill(input, '  Grüße  ');
  await vi.waitUntil(() => events.length > 0);
  // The field must not change the text while the user is typing.
  await new Promise((resolve) => setTimeout(resolve, 200));
  await expect.element(input).toHaveValue('  Grüße  ');
  await userEvent.tab();
  const change = ['valueChange', { name: 'Notes', value: storedValue, userActionUpdate: true }];
  // One event comes from the typing and one from leaving the field, both with the same value.
  expect([events, item.value.peek()]).toEqual([[change, change], storedValue]);
  // This differs from the text that the field encoded last, so it counts as a change from outside
  // and is decoded into the field.
  item.value.value = type === 'attachment' ? encodeBase64('Neu') : 'Neu';
  await expect.element(input).toHaveValue('Neu');
  item.value.value = '';
  await expect.element(input).toHaveValue('');
});

it('reports a text that the user types without a pause, so that drafts contain it', async () => {
  const events = collectEvents(await show('kx-vkm-input-text-area', { item: makeField('Notes', '') }), 'valueChange');
  await userEvent.click(page.getByRole('textbox', { name: 'Notes' }));
  const start = Date.now();
  // Keys follow each other without a break until something is reported, so waiting for a pause
  // wouldn't be enough. If nothing comes within five seconds, the loop ends and the assertion
  // fails on the empty list.
  while (events.length === 0 && Date.now() - start < 5000) await userEvent.keyboard('a');
  expect(events).toEqual([['valueChange', expect.objectContaining({ value: expect.stringMatching(/^a+$/) })]]);
});
