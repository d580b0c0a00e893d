/*
 * Puts markup into an editor element, reads it back and compares the result with the markup
 * expected for storage.
 */
import { expect, it } from 'vitest';
import { appendText, readNote, toEditable } from './noteMarkup.ts';

function edit(markup: string): HTMLElement {
  const editor = document.createElement('div');
  editor.append(...toEditable(markup));
  return editor;
}

it.each([
  ['<p>Zürich €</p>', '<p>Zürich €</p>'],
  ['&nbsp; &nbsp;', ''],
  ['<div><br></div>', ''],
  ['&nbsp; Behind the gate &nbsp;', 'Behind the gate'],
  ['<p onclick="alert(1)" style="color: red">Ann</p><script>alert(1)</script>', '<p>Ann</p>'],
  // The editor doesn't load this picture, but keeps its address for other pages.
  ['<img src="https://spy.example/1.png" onerror="alert(1)">', '<img src="https://spy.example/1.png">'],
])('stores %s as %s', (markup, stored) => {
  const editor = edit(markup);
  // The picture's address must be missing from src here, yet be back in the markup that readNote
  // returns.
  expect(editor.querySelector('[src], [onerror]')).toBeNull();
  expect(readNote(editor)).toBe(stored);
});

it('appends the text of a photo as plain text, below the written text', () => {
  const editor = edit('<p>&nbsp;</p>');
  // The tags must come back escaped, and the \r\n as a single line break. The blank paragraph must
  // leave nothing above the text.
  appendText(editor, '<b>x</b>\r\nUnit 7');
  appendText(editor, 'Gate 2');
  expect(readNote(editor)).toBe('&lt;b&gt;x&lt;/b&gt;<br>Unit 7<br>Gate 2');
});
