import type { ComponentChildren } from 'preact';

/** Puts those of the extra nodes that are there in front of a component's children. */
export function beforeVNode(node: ComponentChildren, ...extras: readonly ComponentChildren[]): ComponentChildren {
  const present = extras.filter(Boolean);
  if (present.length === 0) return node;
  if (!node) return present;
  return [...present, ...(Array.isArray(node) ? node : [node])];
}
