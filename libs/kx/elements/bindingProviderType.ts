import type { BindingProviderType } from './bindingProvider.ts';
import { KestrixElementError } from './elementError.ts';

/** Key of the binding provider type for an element's children. Set by elements that create their own content. */
export const CHILD_BINDING_PROVIDER = Symbol('child binding provider');

const resolvedType = Symbol('binding provider');

export interface ProviderMarked {
  [CHILD_BINDING_PROVIDER]?: BindingProviderType;
  /** Type that was found earlier. It never changes for an element. */
  [resolvedType]?: string;
}

/**
 * Returns the binding provider type of an element. The page can set it with an attribute, even to an unknown type.
 * Otherwise the element inherits it from its ancestors.
 */
export function findBindingProviderType(start: Element): string {
  const visited: (Element & ProviderMarked)[] = [];
  let element: Element & ProviderMarked = start;
  let type: string | undefined;
  while (type === undefined) {
    type = element[resolvedType] ?? element.getAttribute('data-kx-binding-provider') ?? undefined;
    visited.push(element);
    if (type !== undefined) break;
    const parent: (Element & ProviderMarked) | null = element.parentElement;
    if (parent) {
      type = parent[CHILD_BINDING_PROVIDER];
      element = parent;
    } else if (element === element.ownerDocument.documentElement) {
      type = 'databinding';
    } else {
      throw new KestrixElementError(start, 'Cannot determine binding provider for a disconnected subtree.');
    }
  }
  for (const visitedElement of visited) visitedElement[resolvedType] = type;
  return type;
}

export function storeBindingProviderType(element: Element & ProviderMarked, type: BindingProviderType): void {
  element[resolvedType] = type;
}

/**
 * Call this for what a function of the application has drawn, before it is inserted into the page. Elements that aren't
 * bound by then will never be, so they must not wait for a binding provider.
 */
export function endBinding(drawn: Iterable<unknown>): void {
  for (const node of drawn) {
    if (node instanceof DocumentFragment) endBinding(node.children);
    else if (node instanceof Element) (node as ProviderMarked)[resolvedType] ??= 'none';
  }
}
