import type { ComponentChildren } from 'preact';

/** Inserts the extra nodes before a component's children. Leaves out empty extra nodes. */
export function beforeVNode(node: ComponentChildren, ...extras: readonly ComponentChildren[]): ComponentChildren {
  const present = extras.filter(Boolean);
  if (present.length === 0) return node;
  if (!node) return present;
  return [...present, ...(Array.isArray(node) ? node : [node])];
}
