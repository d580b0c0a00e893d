import { breakLines, toPlainMarkup } from '../../kestrix-composites/kx-vkm/shared/plainMarkup.ts';
import { decodeBase64, encodeBase64 } from '../../shell/formatting/base64.ts';

// The server stores messages as markup, but users edit them as plain text. The record contains both in Base64.

function toText(markup: string): string {
  const template = document.createElement('template');
  template.innerHTML = toPlainMarkup(breakLines(markup));
  return template.content.textContent.replace(/[^\S\n]*\n[^\S\n]*/g, '\n').trim();
}

const toMarkup = (text: string) =>
  text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;').replace(/\r?\n/g, '<br>');

const convertBase64 = (content: unknown, convert: (text: string) => string): unknown =>
  typeof content === 'string' && content ? encodeBase64(convert(decodeBase64(content))) : content;

/** Converts the server's message to the text in the form. */
export const toEditableText = (storedMarkup: unknown): unknown => convertBase64(storedMarkup, toText);

/** Converts the text in the form for the server. An unedited message stays as it was, with its pictures and links. */
export const toStoredMarkup = (editedText: unknown, previousMarkup: unknown): unknown =>
  editedText === toEditableText(previousMarkup) ? previousMarkup : convertBase64(editedText, toMarkup);
