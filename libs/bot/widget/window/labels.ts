import type { ChatStrings } from '../../sdk/strings.ts';

/** Returns the text for a key that comes from the host or the server. Undefined if there is none. */
export const findText = (strings: ChatStrings, key: string): string | undefined =>
  new Map(Object.entries(strings)).get(key);

/** Sets the label of a button, menu item or icon, in all places where the element repeats it. */
export function setLabel(element: Element, text: string): void {
  const icon = element.matches('svg, img') ? element : element.querySelector('svg, img');
  const caption = element.querySelector('span');
  if (element !== icon) element.setAttribute('title', text);
  if (caption) caption.textContent = text;
  if (icon instanceof HTMLImageElement) icon.alt = caption ? '' : text;
  else if (icon?.role === 'img') icon.ariaLabel = text;
}

/** The texts of a window, which are updated when its language changes. */
export class Labels {
  readonly #writers: (() => void)[] = [];

  /** Runs `write` immediately, and after each language change. */
  add(write: () => void): void {
    write();
    this.#writers.push(write);
  }

  update(): void {
    for (const write of this.#writers) write();
  }
}
