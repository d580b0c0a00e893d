import type { BindingContext } from './expression/index.ts';
import type { Scope } from './place.ts';

const scopeKey = Symbol('bindings');

interface Bound {
  [scopeKey]?: Scope;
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

function scopeOf(start: Node): Scope | undefined {
  for (let node: (Node & Bound) | null = start; node; node = node.parentNode) {
    const scope = node[scopeKey];
    if (scope) return scope;
  }
  return undefined;
}

/** The context that a node was bound with, or that of what it stands in. */
export function contextFor(node: Node): BindingContext | undefined {
  return scopeOf(node)?.context;
}

function endInside(node: Node, { bindings }: Scope): void {
  const kept = bindings.filter((binding) => {
    if (!node.contains(binding.target)) return true;
    binding.dispose();
    return false;
  });
  bindings.splice(0, bindings.length, ...kept);
}

/** Ends the bindings of a node and of all that it holds. */
export function cleanNode(node: Node): void {
  const outer = scopeOf(node);
  if (outer) endInside(node, outer);
  const walker = document.createTreeWalker(node);
  for (let inner: (Node & Bound) | null = node; inner; inner = walker.nextNode()) {
    const scope = inner[scopeKey];
    if (scope && scope !== outer) endInside(node, scope);
  }
}
