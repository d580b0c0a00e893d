import type { SlotAssigned } from '../../elements/slots.ts';

const blockName = /^kx-bind-(?:if|for-each|dom|template-slot)\b/;

/** Returns all nodes from the first comment of a condition or list to its last one. */
function blockFrom(start: Comment, name: string): readonly ChildNode[] {
  const nodes: ChildNode[] = [];
  let depth = 0;
  for (let node: ChildNode | null = start; node; node = node.nextSibling) {
    nodes.push(node);
    if (!(node instanceof Comment)) continue;
    if (node.data === `/${name}`) depth -= 1;
    else if (blockName.exec(node.data)?.[0] === name) depth += 1;
    if (depth === 0) return nodes;
  }
  return [];
}

/**
 * Puts the nodes of each condition or list of the application into an element. The nodes can change, but the renderer
 * must know each node that it places. Templates aren't wrapped, because components read them directly.
 */
export function wrapChangingContent(element: Element): void {
  let node: (ChildNode & SlotAssigned) | null = element.firstChild;
  while (node) {
    const name: string | undefined = node instanceof Comment ? blockName.exec(node.data)?.[0] : undefined;
    const nodes = name && node instanceof Comment ? blockFrom(node, name) : [];
    const next: ChildNode | null = (nodes.at(-1) ?? node).nextSibling;
    if (nodes.length > 0 && !nodes.some((each) => each instanceof HTMLTemplateElement)) {
      const wrapper = document.createElement('span');
      wrapper.style.display = 'contents';
      if (node.__kx_slots) wrapper.slot = node.__kx_slots;
      node.before(wrapper);
      wrapper.append(...nodes);
    }
    node = next;
  }
}
