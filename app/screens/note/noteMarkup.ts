import { cleanMarkup } from 'kxs/kxcleanmarkup';
import { toPlainMarkup, toReadableMarkup } from '../../kestrix-composites/kx-vkm/shared/plainMarkup.ts';

/** Where a picture keeps its address while the note is edited: fetching it would tell its sender who reads, and when. */
const parked = 'data-source';

/** A note's markup as it may enter the editor: it can neither run nor load anything. */
export function toEditable(markup: string): readonly Node[] {
  const { content } = document.createElement('template');
  content.append(...cleanMarkup(toReadableMarkup(markup)));
  for (const picture of content.querySelectorAll('img[src]:not([src^="data:" i])')) {
    picture.setAttribute(parked, picture.getAttribute('src') ?? '');
    picture.removeAttribute('src');
  }
  return [...content.childNodes];
}

/** Blanks that browsers leave at the ends of a line. */
const edges = /^(?:&nbsp;\s?)+|(?:\s?&nbsp;)+$/gm;

/** The markup to keep of what the editor holds. Empty when there is nothing to read or to see in it. */
export function readNote(editor: Element): string {
  if (!editor.textContent.trim() && !editor.querySelector('img')) return '';
  const template = document.createElement('template');
  // Nothing loads in there.
  template.innerHTML = editor.innerHTML;
  for (const picture of template.content.querySelectorAll(`img[${parked}]`)) {
    picture.setAttribute('src', picture.getAttribute(parked) ?? '');
  }
  return toPlainMarkup(template.innerHTML.replace(edges, ''));
}

/** Puts text that nobody has typed behind what the editor holds, line by line. */
export function appendText(editor: Element, text: string): void {
  if (readNote(editor)) editor.append(document.createElement('br'));
  else editor.replaceChildren();
  for (const [index, line] of text.split(/\r\n|\r|\n/).entries()) {
    if (index > 0) editor.append(document.createElement('br'));
    editor.append(line);
  }
}
