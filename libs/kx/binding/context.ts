import type { BindingContext } from './expression/index.ts';
import type { Scope } from './place.ts';
import { KX_POPUP } from './vdomPatch.ts';

const scopeKey = Symbol('bindings');
const contentKey = Symbol('content');

interface Bound {
  [scopeKey]?: Scope;
  [contentKey]?: readonly Node[];
}

interface PopupPlace {
  readonly [KX_POPUP]?: Node;
}

/** The context with more entries, or others, for nodes further inside. */
export function extendBindingContext(
  context: BindingContext,
  entries: Readonly<Record<string, unknown>>,
): BindingContext {
  return { ...context, ...entries };
}

export function attachScope(node: Node & Bound, scope: Scope): void {
  node[scopeKey] = scope;
}

/** For an element that shows what a page put into it where and when it likes. It ends with the element all the same. */
export function attachContent(element: Element & Bound, nodes: readonly Node[]): void {
  element[contentKey] = nodes;
}

/** Open popups stand in a layer, which names what keeps their place in the page. */
function parentOf(node: Node): Node | null {
  const place = node instanceof Element && node.getAttribute('data-kx-surrogate-id');
  return place ? document.getElementById(place) : node.parentNode;
}

function scopeOf(start: Node): Scope | undefined {
  for (let node: (Node & Bound) | null = start; node; node = parentOf(node)) {
    const scope = node[scopeKey];
    if (scope) return scope;
  }
  return undefined;
}

/** The context that a node was bound with, or that of what it stands in. */
export function contextFor(node: Node): BindingContext | undefined {
  return scopeOf(node)?.context;
}

/** The node, and what belongs into it but stands elsewhere: open popups, and content that its element does not show. */
function withPartsElsewhere(node: Node): readonly Node[] {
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

function* nodesIn(root: Node): Generator<Node & Bound & PopupPlace> {
  const walker = document.createTreeWalker(root);
  for (let node: Node | null = root; node; node = walker.nextNode()) yield node;
}

function endInside(parts: readonly Node[], { bindings }: Scope): void {
  const kept = bindings.filter((binding) => {
    if (!parts.some((part) => part.contains(binding.target))) return true;
    binding.dispose();
    return false;
  });
  bindings.splice(0, bindings.length, ...kept);
}

/** Ends the bindings of a node and of all that it holds. */
export function cleanNode(node: Node): void {
  const outer = scopeOf(node);
  const parts = withPartsElsewhere(node);
  if (outer) endInside(parts, outer);
  for (const part of parts) {
    for (const { [scopeKey]: scope } of nodesIn(part)) if (scope && scope !== outer) endInside(parts, scope);
  }
}
