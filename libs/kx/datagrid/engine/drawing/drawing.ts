import { disableAllFocusableElements } from '../../../kernel/dom/keyboardFocus.ts';
import { Logger } from '../../../kernel/logger.ts';
import { isPlainRecord } from '../../../kernel/plainRecord.ts';
import { isRecord } from '../../../providers/values.ts';
import { gridClass } from '../../classes.ts';

/** What a cell or header shows: a record may hold its value in `data`. */
export const valueIn = (data: unknown): unknown => (isRecord(data) && Object.hasOwn(data, 'data') ? data.data : data);

export function insertText(element: HTMLElement, data: unknown): void {
  const value = valueIn(data);
  element.classList.add(gridClass.text);
  element.textContent = value === null || value === undefined ? '' : String(value);
}

/** Puts what a function of the page returned into its place. A node that the page has put somewhere already stays there. */
export function insertDrawn(element: HTMLElement, drawn: unknown): void {
  const content = isPlainRecord(drawn) ? drawn.insert : drawn;
  if (content instanceof Node) {
    if (!content.parentNode || content.parentNode instanceof DocumentFragment) element.append(content);
  } else if (content !== undefined && content !== null) {
    element.append(String(content));
  }
  disableAllFocusableElements(element);
}

/** The same with what a template of the page has made. */
export function insertNodes(element: HTMLElement, nodes: readonly Node[]): void {
  element.append(...nodes);
  disableAllFocusableElements(element);
}

/** The value of an option that may be a function of what it is for. */
export function applyRule<Context>(rule: unknown, context: () => Context): string | undefined {
  const value: unknown = typeof rule === 'function' ? rule(context()) : rule;
  return typeof value === 'string' && value !== '' ? value : undefined;
}

/**
 * Returns what lets the page draw things. One that it can't draw is left to the grid, since it must not keep all others from being
 * seen. Only the first failure is logged.
 */
export function startDrawing(): (draw: () => void, drawInstead: () => void) => void {
  let hasFailed = false;
  return (draw, drawInstead) => {
    try {
      draw();
    } catch (reason) {
      if (!hasFailed) Logger.error('The page could not draw a part of a grid:', reason);
      hasFailed = true;
      drawInstead();
    }
  };
}
