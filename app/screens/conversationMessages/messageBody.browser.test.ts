/*
 * Checks the conversion of messages between stored markup and editable text, in both directions.
 */
import { expect, test } from 'vitest';
import { decodeBase64, encodeBase64 } from '../../shell/formatting/base64.ts';
import { toEditableText, toStoredMarkup } from './messageBody.ts';

// The second case shows that a line break survives as a new line, while the content of a script
// doesn't show up as text.
test.each([
  ['<p>Hello Ann,</p>\n<p>5 &lt; 6 <a href="https://a.test">here</a></p>', 'Hello Ann,\n5 < 6 here'],
  ['One<br>two<script>three()</script>', 'One\ntwo'],
])('shows %j as %j, and stores it unchanged unless the user edits it', (markup, text) => {
  const stored = encodeBase64(markup);
  const editable = toEditableText(stored);
  expect(decodeBase64(String(editable))).toBe(text);
  // The text has lost the link, so converting it back couldn't restore the markup. The stored
  // value itself must be returned.
  expect(toStoredMarkup(editable, stored)).toBe(stored);
});

test('stores typed text as markup, and shows it again as it was typed', () => {
  const editable = encodeBase64('Price < 5 & more\n<b>Thanks</b>');
  const stored = toStoredMarkup(editable, undefined);
  expect(decodeBase64(String(stored))).toBe('Price &lt; 5 &amp; more<br>&lt;b&gt;Thanks&lt;/b&gt;');
  expect(toEditableText(stored)).toBe(editable);
  expect(toStoredMarkup(undefined, undefined)).toBeUndefined();
});
