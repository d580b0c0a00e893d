import { focusable, isFocusable as isFocusableElement, isTabbable, tabbable } from 'tabbable';
import { AgentUtils } from './agent.ts';

type Focusable = HTMLElement | SVGElement;

/** Returns the elements inside this one that the Tab key reaches, in document order. */
function tabStopsIn(element: Element): Focusable[] {
  const frames = [...element.querySelectorAll('iframe')].filter((frame) => frame.checkVisibility());
  return [...new Set([...tabbable(element), ...frames])].sort((first, second) =>
    first.compareDocumentPosition(second) & Node.DOCUMENT_POSITION_FOLLOWING ? -1 : 1,
  );
}

function isRadio(element: Element): element is HTMLInputElement {
  return element instanceof HTMLInputElement && element.type === 'radio';
}

/** Whether this tab stop has the focus. Radio buttons with the same name are one stop. */
function isActive(stop: Element | undefined): boolean {
  const active = document.activeElement;
  if (!stop || !active) return false;
  return stop === active || (isRadio(stop) && isRadio(active) && stop.name === active.name);
}

/**
 * Returns the tab stop to use. In a set of radio options, this is the selected one, since the arrow keys reach the
 * others.
 */
function resolveRadio(stop: Focusable | undefined, stops: readonly Focusable[]): Focusable | undefined {
  if (!stop?.classList.contains('kx-radio')) return stop;
  return stops.find(({ classList }) => classList.contains('kx-radio') && classList.contains('kx-selected')) ?? stop;
}

function getFirstTabStop(element: Focusable): Focusable | undefined {
  if (isTabbable(element) || element instanceof HTMLIFrameElement) return element;
  const stops = tabStopsIn(element);
  return resolveRadio(stops[0], stops);
}

function getLastTabStop(element: Focusable): Focusable | undefined {
  const stops = tabStopsIn(element).reverse();
  return resolveRadio(stops[0], stops);
}

/**
 * Returns the first element inside this one that can have the focus. In rows of collections, the Tab key may not reach
 * it.
 */
function getFirstFocusable(element: Focusable): Focusable | undefined {
  return getFirstTabStop(element) ?? focusable(element)[0];
}

function focusElement(element: Focusable): void {
  element.focus();
}

function focusFirstTabStop(element: Focusable): Focusable | undefined {
  const stop = getFirstTabStop(element);
  stop?.focus();
  return stop;
}

function isFocusable(element: Element): boolean {
  // Safari only focuses links that have a tab index.
  const isUnfocusableInSafari =
    element.localName === 'a' &&
    !element.hasAttribute('tabindex') &&
    AgentUtils.getAgentInfo().browser === AgentUtils.BROWSER.SAFARI;
  return !isUnfocusableInSafari && isFocusableElement(element);
}

export const FocusUtils = {
  containsFocus: (element: Element) => element.contains(document.activeElement),
  focusElement,
  focusFirstTabStop,
  isFirstActiveElement: (element: Element) => isActive(tabStopsIn(element)[0]),
  isLastActiveElement: (element: Element) => isActive(tabStopsIn(element).at(-1)),
  getFirstFocusable,
  getFirstTabStop,
  getLastTabStop,
  isFocusable,
} as const;
