import type { BindingProviderType } from './bindingProvider.ts';
import { KestrixElementError } from './elementError.ts';

/** An element whose content is its own says under this key who binds its children. */
export const CHILD_BINDING_PROVIDER = Symbol('child binding provider');

const resolved = Symbol('binding provider');

export interface ProviderMarked {
  [CHILD_BINDING_PROVIDER]?: BindingProviderType;
  /** What was found for this element, which holds for as long as it lives. */
  [resolved]?: string;
}

/** Who binds this element: what a page names, which may be anything, or what follows from where the element stands. */
export function findBindingProviderType(start: Element): string {
  const visited: (Element & ProviderMarked)[] = [];
  let element: Element & ProviderMarked = start;
  let type: string | undefined;
  while (type === undefined) {
    type = element[resolved] ?? element.getAttribute('data-kx-binding-provider') ?? undefined;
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
  for (const seen of visited) seen[resolved] = type;
  return type;
}

export function fixBindingProviderType(element: Element & ProviderMarked, type: BindingProviderType): void {
  element[resolved] = type;
}
