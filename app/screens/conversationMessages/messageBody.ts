import { breakLines, toPlainMarkup } from '../../kestrix-composites/kx-vkm/shared/plainMarkup.ts';
import { decodeBase64, encodeBase64 } from '../../shell/formatting/base64.ts';

// The server keeps a message as markup, people write it as text. Both lie in the record in Base64.

function toText(markup: string): string {
  const template = document.createElement('template');
  template.innerHTML = toPlainMarkup(breakLines(markup));
  return template.content.textContent.replace(/[^\S\n]*\n[^\S\n]*/g, '\n').trim();
}

const toMarkup = (text: string) =>
  text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;').replace(/\r?\n/g, '<br>');

const recode = (content: unknown, convert: (text: string) => string): unknown =>
  typeof content === 'string' && content ? encodeBase64(convert(decodeBase64(content))) : content;

/** What the form shows of a message that the server has. */
export const toWritten = (kept: unknown): unknown => recode(kept, toText);

/** What the server is to keep. A message that nobody has touched stays as it was, with its pictures and its links. */
export const toKept = (written: unknown, before: unknown): unknown =>
  written === toWritten(before) ? before : recode(written, toMarkup);
