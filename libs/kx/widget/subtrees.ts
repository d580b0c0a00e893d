import type { DeferElement } from '../binding/deferElement.ts';
import { pendingSubtree } from '../composite/hooks.ts';
import { fixResizeListeners } from '../kernel/dom/resize/resizeListeners.ts';
import { failures } from '../observable/index.ts';
import { subtrees } from '../vdom/hooks.ts';
import type { BaseComponent } from './baseComponent.ts';
import { getWidgets } from './elementWidgets.ts';
import { relocatingSlots } from './slotRelocation.ts';

const hidden = 'kx-subtree-hidden';
const pending = 'kx-pending-subtree-hidden';
const withWidgets = '.kx-component-initnode';

type Deferring = Partial<Pick<DeferElement, '_activate'>>;

function activate(element: Element & Deferring): void {
  if (!element._activate) throw new Error('subtreeShown called before module kxs/kxdefer was loaded');
  element._activate();
}

/** A widget that fails keeps neither the others from hearing it, nor the caller from its work. */
function notify(element: Element, tell: (widget: BaseComponent) => void): void {
  if (!element.matches(withWidgets)) return;
  for (const widget of getWidgets(element)) {
    try {
      tell(widget);
    } catch (error) {
      failures.report(error);
    }
  }
}

/** Visits what the user sees of a part of the page: nothing in there that is hidden by itself. */
function visitVisible(root: Element, selector: string, visit: (element: Element) => void): void {
  if (!root.isConnected || root.closest(`.${hidden}`)) return;
  const visible = root.querySelectorAll(`:is(${selector}):not(.${hidden} *, .${pending} *)`);
  relocatingSlots(() => {
    for (const element of [root, ...visible]) visit(element);
  });
}

function visitAll(root: Element, tell: (widget: BaseComponent) => void): void {
  for (const element of [root, ...root.querySelectorAll(withWidgets)]) notify(element, tell);
}

/**
 * Tell widgets what they can't see themselves. Code that shows or hides a part of the page, or takes it out and puts it
 * back, calls these for it.
 */
export function subtreeShown(node: Node | null, { initialRender = false } = {}): void {
  if (!(node instanceof Element)) return;
  if (!initialRender) fixResizeListeners(node);
  node.classList.remove(hidden);
  visitVisible(node, `${withWidgets}, kx-defer`, (element) => {
    notify(element, (widget) => (initialRender ? widget._NotifyInitShown() : widget._NotifyShown()));
    if (element.localName === 'kx-defer') activate(element);
  });
}

export function subtreeHidden(node: Node | null): void {
  if (!(node instanceof Element)) return;
  visitVisible(node, withWidgets, (element) => notify(element, (widget) => widget._NotifyHidden()));
  node.classList.add(hidden);
}

export function subtreeAttached(node: Node | null): void {
  if (!(node instanceof Element)) return;
  fixResizeListeners(node);
  visitAll(node, (widget) => widget.__handleSubtreeAttached());
}

export function subtreeDetached(node: Node | null): void {
  if (node instanceof Element) visitAll(node, (widget) => widget.__handleSubtreeDetached());
}

/** What stands in an element that is still being created counts as hidden, whatever happens around it. */
export function markPendingSubtreeHidden(element: Element): void {
  element.classList.add(pending);
}

export function unmarkPendingSubtreeHidden(element: Element): void {
  element.classList.remove(pending);
}

pendingSubtree.fill({ markPendingSubtreeHidden, unmarkPendingSubtreeHidden });
subtrees.fill({ subtreeShown, subtreeHidden });
