import type { Scope } from './bindingSite.ts';
import type { BindingContext } from './expression/index.ts';
import { KX_POPUP } from './vdomPatch.ts';

const scopeKey = Symbol('bindings');
const contentKey = Symbol('content');

interface BoundNode {
  [scopeKey]?: Scope;
  [contentKey]?: readonly Node[];
}

interface PopupPlaceholder {
  readonly [KX_POPUP]?: Node;
}

/** Returns a copy of the context with added or replaced entries, for inner nodes. */
export function extendBindingContext(
  context: BindingContext,
  entries: Readonly<Record<string, unknown>>,
): BindingContext {
  return { ...context, ...entries };
}

export function attachScope(node: Node & BoundNode, scope: Scope): void {
  node[scopeKey] = scope;
}

/**
 * Registers content that an element shows only at times or in another place, so that the content's bindings end with
 * the element.
 */
export function attachContent(element: Element & BoundNode, nodes: readonly Node[]): void {
  element[contentKey] = nodes;
}

/**
 * Returns the parent of a node. For an open popup, which is in a separate layer, returns its placeholder in the page.
 */
function parentOf(node: Node): Node | null {
  const placeholderId = node instanceof Element && node.getAttribute('data-kx-surrogate-id');
  return placeholderId ? document.getElementById(placeholderId) : node.parentNode;
}

function scopeOf(start: Node): Scope | undefined {
  for (let node: (Node & BoundNode) | null = start; node; node = parentOf(node)) {
    const scope = node[scopeKey];
    if (scope) return scope;
  }
  return undefined;
}

/** Returns the context that a node was bound with, or that of its nearest bound ancestor. */
export function contextFor(node: Node): BindingContext | undefined {
  return scopeOf(node)?.context;
}

/**
 * Returns the node and the parts of it that are elsewhere: open popups, and content that an element currently doesn't
 * show.
 */
function withRemoteParts(node: Node): readonly Node[] {
  const parts = [node];
  for (const part of parts) {
    for (const inner of nodesIn(part)) {
      if (inner[KX_POPUP]) parts.push(inner[KX_POPUP]);
      for (const content of inner[contentKey] ?? []) {
        if (!parts.some((other) => other.contains(content))) parts.push(content);
      }
    }
  }
  return parts;
}

function* nodesIn(root: Node): Generator<Node & BoundNode & PopupPlaceholder> {
  const walker = document.createTreeWalker(root);
  for (let node: Node | null = root; node; node = walker.nextNode()) yield node;
}

function disposeInside(parts: readonly Node[], { bindings }: Scope): void {
  const remaining = bindings.filter((binding) => {
    if (!parts.some((part) => part.contains(binding.target))) return true;
    binding.dispose();
    return false;
  });
  bindings.splice(0, bindings.length, ...remaining);
}

/** Ends the bindings of a node and of everything inside it. */
export function cleanNode(node: Node): void {
  const outer = scopeOf(node);
  const parts = withRemoteParts(node);
  if (outer) disposeInside(parts, outer);
  for (const part of parts) {
    for (const { [scopeKey]: scope } of nodesIn(part)) if (scope && scope !== outer) disposeInside(parts, scope);
  }
}
