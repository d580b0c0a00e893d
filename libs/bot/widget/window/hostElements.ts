import { warn } from '../../core/report.ts';
import type { DOMUtil } from '../dom/domUtil.ts';

/**
 * Moves an element of the host's page into a new element for the window. Returns an empty array if the host doesn't set
 * an id.
 */
export function takeHostElement(util: DOMUtil, id: string | undefined, className: string): readonly HTMLElement[] {
  if (!id) return [];
  const element = document.getElementById(id);
  if (!element) {
    warn(`Could not find element with ID '${id}'. It was not added to the chat window.`);
    return [];
  }
  const wrapper = util.createDiv([className]);
  wrapper.append(element);
  return [wrapper];
}
