import { endBinding } from '../../../elements/bindingProviderType.ts';
import { disableAllFocusableElements } from '../../../kernel/dom/keyboardFocus.ts';
import { Logger } from '../../../kernel/logger.ts';
import { isPlainRecord } from '../../../kernel/plainRecord.ts';
import { isRecord } from '../../../providers/values.ts';
import { gridClass } from '../../classes.ts';

/** Returns the value that a cell or header shows. Records may contain it in `data`. */
export const valueIn = (data: unknown): unknown => (isRecord(data) && Object.hasOwn(data, 'data') ? data.data : data);

export function insertText(element: HTMLElement, data: unknown): void {
  const value = valueIn(data);
  element.classList.add(gridClass.text);
  element.textContent = value === null || value === undefined ? '' : String(value);
}

/** Inserts the result of an application's renderer. A node that the renderer has already put somewhere stays there. */
export function insertDrawn(element: HTMLElement, drawn: unknown): void {
  const content = isPlainRecord(drawn) ? drawn.insert : drawn;
  endBinding([...element.children, content]);
  if (content instanceof Node) {
    if (!content.parentNode || content.parentNode instanceof DocumentFragment) element.append(content);
  } else if (content !== undefined && content !== null) {
    element.append(String(content));
  }
  disableAllFocusableElements(element);
}

/** Inserts the nodes that an application's template has created. */
export function insertNodes(element: HTMLElement, nodes: readonly Node[]): void {
  element.append(...nodes);
  disableAllFocusableElements(element);
}

/** Returns the value of an option that may be a function of the context. Undefined if it's empty. */
export function applyRule<Context>(rule: unknown, context: () => Context): string | undefined {
  const value: unknown = typeof rule === 'function' ? rule(context()) : rule;
  return typeof value === 'string' && value !== '' ? value : undefined;
}

/**
 * Returns a function that lets the application draw a cell or header. If that fails, the grid draws the cell or header
 * itself, so that one error can't hide everything else. Only the first error is logged.
 */
export function startDrawing(): (draw: () => void, drawInstead: () => void) => void {
  let hasFailed = false;
  return (draw, drawInstead) => {
    try {
      draw();
    } catch (reason) {
      if (!hasFailed) Logger.error('The application failed to draw a part of a grid:', reason);
      hasFailed = true;
      drawInstead();
    }
  };
}
