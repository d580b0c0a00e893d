import type { DeferElement } from '../binding/deferElement.ts';
import { pendingSubtree } from '../composite/hooks.ts';
import { fixResizeListeners } from '../kernel/dom/resize/resizeListeners.ts';
import { failures } from '../observable/index.ts';
import { subtrees } from '../vdom/hooks.ts';
import type { BaseComponent } from './baseComponent.ts';
import { getWidgets } from './elementWidgets.ts';
import { relocatingSlots } from './slotRelocation.ts';

const hiddenClass = 'kx-subtree-hidden';
const pendingClass = 'kx-pending-subtree-hidden';
const widgetSelector = '.kx-component-initnode';

type Deferring = Partial<Pick<DeferElement, '_activate'>>;

function activate(element: Element & Deferring): void {
  if (!element._activate) throw new Error('subtreeShown called before module kxs/kxdefer was loaded');
  element._activate();
}

/** Notifies the widgets on an element. An error in one widget affects neither the others nor the caller. */
function notify(element: Element, callback: (widget: BaseComponent) => void): void {
  if (!element.matches(widgetSelector)) return;
  for (const widget of getWidgets(element)) {
    try {
      callback(widget);
    } catch (error) {
      failures.report(error);
    }
  }
}

/** Visits the visible elements in a part of the page. Skips content that is hidden separately. */
function visitVisible(root: Element, selector: string, visit: (element: Element) => void): void {
  if (!root.isConnected || root.closest(`.${hiddenClass}`)) return;
  const visible = root.querySelectorAll(`:is(${selector}):not(.${hiddenClass} *, .${pendingClass} *)`);
  relocatingSlots(() => {
    for (const element of [root, ...visible]) visit(element);
  });
}

function visitAll(root: Element, callback: (widget: BaseComponent) => void): void {
  for (const element of [root, ...root.querySelectorAll(widgetSelector)]) notify(element, callback);
}

/**
 * Notifies widgets when a part of the page is shown. Widgets can't detect such changes themselves, so code that shows,
 * hides, removes or reinserts a part of the page must call this function or one of the next three.
 */
export function subtreeShown(node: Node | null, { initialRender = false } = {}): void {
  if (!(node instanceof Element)) return;
  if (!initialRender) fixResizeListeners(node);
  node.classList.remove(hiddenClass);
  visitVisible(node, `${widgetSelector}, kx-defer`, (element) => {
    notify(element, (widget) => (initialRender ? widget._NotifyInitShown() : widget._NotifyShown()));
    if (element.localName === 'kx-defer') activate(element);
  });
}

export function subtreeHidden(node: Node | null): void {
  if (!(node instanceof Element)) return;
  visitVisible(node, widgetSelector, (element) => notify(element, (widget) => widget._NotifyHidden()));
  node.classList.add(hiddenClass);
}

export function subtreeAttached(node: Node | null): void {
  if (!(node instanceof Element)) return;
  fixResizeListeners(node);
  visitAll(node, (widget) => widget.__handleSubtreeAttached());
}

export function subtreeDetached(node: Node | null): void {
  if (node instanceof Element) visitAll(node, (widget) => widget.__handleSubtreeDetached());
}

/**
 * Marks an element that is still being created. Its content counts as hidden, even if the part of the page around the
 * element is shown.
 */
export function markPendingSubtreeHidden(element: Element): void {
  element.classList.add(pendingClass);
}

export function unmarkPendingSubtreeHidden(element: Element): void {
  element.classList.remove(pendingClass);
}

pendingSubtree.provide({ markPendingSubtreeHidden, unmarkPendingSubtreeHidden });
subtrees.provide({ subtreeShown, subtreeHidden });
