import { Hook } from '../kernel/hooks.ts';
import { isPlainRecord } from '../kernel/plainRecord.ts';
import { getNodeBySubId } from './componentAccess.ts';

/** Gives tests information about popups, which belong to a higher layer. */
export const openPopups = new Hook({
  getOpenPopupCount: (): number => 0,
  findOpenPopups: (): readonly Element[] => [],
  compareStackingContexts: (_first: Element, _second: Element): number => 0,
});

function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}

/** Functions for automated tests, available as `Test` in the namespace. */
export const Test = {
  ready: false,

  /**
   * Finds a node by a locator, which can also be JSON text. The locator's `element` is the component, and its other
   * members identify a node inside the component.
   */
  domNodeForLocator(locatorOrText: unknown): unknown {
    const locator = typeof locatorOrText === 'string' ? parse(locatorOrText) : locatorOrText;
    if (!isPlainRecord(locator)) return null;
    const { element, ...inner } = locator;
    const component = typeof element === 'string' ? document.querySelector(element) : element;
    return component instanceof Element ? getNodeBySubId(component, inner) : null;
  },

  getOpenPopupCount: () => openPopups.current.getOpenPopupCount(),
  findOpenPopups: () => openPopups.current.findOpenPopups(),
  compareStackingContexts: (first: Element, second: Element) =>
    openPopups.current.compareStackingContexts(first, second),
};
