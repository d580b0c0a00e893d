import { getContainingComposite } from '../composite/subIds.ts';
import { isComponent } from './componentAccess.ts';

/**
 * Returns the component that a node belongs to. For nodes in an open popup, this is the component that the popup came
 * from. For nodes in the view of a composite, it is the composite, unless `ignoreComposites` is true.
 */
export function getComponentElementByNode(node: Node | null, ignoreComposites = false): Element | null {
  if (!node) return null;
  const composite = ignoreComposites ? null : getContainingComposite(node);
  if (composite) return composite;
  return (node instanceof Element && componentAt(node)) || getComponentElementByNode(parentOf(node), ignoreComposites);
}

function componentAt(element: Element): Element | undefined {
  if (element.hasAttribute('data-kx-internal')) return undefined;
  if (isComponent(element)) return element;
  // Handles wrappers that widgets create around their element.
  const inner =
    element.classList.contains('kx-component') &&
    element.querySelector('.kx-component-initnode:not([data-kx-internal])');
  return inner && isComponent(inner) ? inner : undefined;
}

function parentOf(node: Node): Node | null {
  if (!(node instanceof Element)) return node.parentNode;
  const place = node.parentElement?.getAttribute('data-kx-surrogate-id');
  if (place) {
    const origin = document.querySelector(`[${CSS.escape(`data-kx-popup-${node.id}-parent`)}]`);
    return origin ?? document.getElementById(place);
  }
  const container = node.getAttribute('data-kx-containerid');
  return container ? document.getElementById(container) : node.parentNode;
}
