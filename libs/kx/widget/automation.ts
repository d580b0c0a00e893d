import { Hook } from '../kernel/hooks.ts';
import { isPlainRecord } from '../kernel/plainRecord.ts';
import { getNodeBySubId } from './componentAccess.ts';

/** What tests may ask about popups, which stand above the widgets. */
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

/** What automated tests ask of a page, as `Test` of the namespace. */
export const Test = {
  ready: false,

  /** Finds a node by a record, or its JSON text: the component in `element`, and what that calls the node. */
  domNodeForLocator(given: unknown): unknown {
    const locator = typeof given === 'string' ? parse(given) : given;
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
