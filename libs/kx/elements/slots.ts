/** Nodes that a page has put into an element, by slot name. "" is the default slot. */
export type SlotMap = Readonly<Record<string, readonly Node[]>>;

/** Node that was moved to another element. `__kx_slots` is its slot there, and overrides the attribute "slot". */
export interface SlotAssigned {
  __kx_slots?: string;
}

const noSlots: SlotMap = Object.freeze({});

/**
 * Whether a node counts as content. White space doesn't, but empty text does, because it may get a bound value later.
 */
export function isSlotable(node: Node): boolean {
  return node instanceof Element || (node instanceof Text && !/^\s+$/.test(node.data));
}

export function getSlotAssignment(node: Node & SlotAssigned): string {
  return node.__kx_slots ?? (node instanceof Element ? node.getAttribute('slot') : null) ?? '';
}

/** Whether a node is one of the two comments that enclose the content of a condition or list. */
const isBlockEdge = (node: Node) => node instanceof Comment && /^\/?kx-bind-/.test(node.data);

/**
 * Includes the comments around conditions and lists. Components that move their content must also move these comments,
 * since content that is shown later is inserted between them.
 */
export function getSlotMapWithBlocks(element: Element): SlotMap {
  return mapSlots(element, (node) => isSlotable(node) || isBlockEdge(node));
}

/**
 * Returns the number of nodes in each slot. A condition or list without content counts as one node, since it may show
 * something later.
 */
export function countSlotNodes(element: Element): Readonly<Record<string, number>> {
  const mayShow = (node: Node) => node instanceof Comment && /^kx-bind-(?!slot)/.test(node.data);
  const count = (nodes: readonly Node[]) => nodes.filter(isSlotable).length || Number(nodes.some(mayShow));
  const slots = Object.entries(getSlotMapWithBlocks(element));
  return Object.fromEntries(slots.map(([name, nodes]) => [name, count(nodes)]));
}

export function getSlotMap(element: Element): SlotMap {
  return mapSlots(element, isSlotable);
}

function mapSlots(element: Element, isIncluded: (node: Node) => boolean): SlotMap {
  if (!element.firstChild) return noSlots;
  // Has no prototype, because pages choose the slot names and could use names of inherited members.
  const slots: Record<string, Node[]> = Object.create(null);
  for (const node of element.childNodes) {
    if (!isIncluded(node)) continue;
    const slot = getSlotAssignment(node);
    const nodes = slots[slot];
    if (nodes) nodes.push(node);
    else slots[slot] = [node];
  }
  return slots;
}

let activeRelocations = 0;

/** Call this with true before moving slot nodes into their element, and with false afterwards, in a `finally`. */
export function allowSlotRelocation(allow: boolean): void {
  activeRelocations += allow ? 1 : -1;
}

export function isSlotRelocationAllowed(): boolean {
  return activeRelocations > 0;
}
