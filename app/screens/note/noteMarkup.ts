import { cleanMarkup } from 'kxs/kxcleanmarkup';
import { toPlainMarkup, toReadableMarkup } from '../../kestrix-composites/kx-vkm/shared/plainMarkup.ts';

/**
 * Attribute for a picture's address while the note is edited. Loading the picture would tell its sender who is reading
 * the note, and when.
 */
const sourceAttribute = 'data-source';

/** Converts a note's markup for the editor. The result can't run scripts or load pictures. */
export function toEditable(markup: string): readonly Node[] {
  const { content } = document.createElement('template');
  content.append(...cleanMarkup(toReadableMarkup(markup)));
  for (const picture of content.querySelectorAll('img[src]:not([src^="data:" i])')) {
    picture.setAttribute(sourceAttribute, picture.getAttribute('src') ?? '');
    picture.removeAttribute('src');
  }
  return [...content.childNodes];
}

/** Spaces that browsers leave at the ends of a line. */
const edges = /^(?:&nbsp;\s?)+|(?:\s?&nbsp;)+$/gm;

/** Returns the markup of the editor's content. Empty if it contains neither text nor pictures. */
export function readNote(editor: Element): string {
  if (!editor.textContent.trim() && !editor.querySelector('img')) return '';
  const template = document.createElement('template');
  // Templates don't load their pictures.
  template.innerHTML = editor.innerHTML;
  for (const picture of template.content.querySelectorAll(`img[${sourceAttribute}]`)) {
    picture.setAttribute('src', picture.getAttribute(sourceAttribute) ?? '');
  }
  return toPlainMarkup(template.innerHTML.replace(edges, ''));
}

/** Appends scanned text to the editor's content, line by line. */
export function appendText(editor: Element, text: string): void {
  if (readNote(editor)) editor.append(document.createElement('br'));
  else editor.replaceChildren();
  for (const [index, line] of text.split(/\r\n|\r|\n/).entries()) {
    if (index > 0) editor.append(document.createElement('br'));
    editor.append(line);
  }
}
