import { Context } from '../../kernel/busy/context.ts';
import { disableAllFocusableElements } from '../../kernel/dom/keyboardFocus.ts';

const isMade = (element: Element): boolean =>
  element.childElementCount > 0 &&
  [...element.getElementsByTagName('*')].some(({ localName }) => localName.includes('-'));

/**
 * Takes the controls of cells out of the way of the Tab key, which custom elements only make once they are in the page. A cell that the
 * user is in keeps them.
 */
export async function disableLateControls(cells: readonly { readonly element: HTMLElement }[]): Promise<void> {
  const made = cells.filter(({ element }) => isMade(element));
  const [first] = made;
  if (!first) return;
  await Context.getContext(first.element)
    .getBusyContext()
    .whenReady()
    .catch(() => false);
  for (const { element } of made) {
    if (!element.contains(document.activeElement)) disableAllFocusableElements(element);
  }
}
