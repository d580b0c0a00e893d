/** The nodes that a page put into an element, by the name of the slot that each is for; "" is the default slot. */
export type SlotMap = Readonly<Record<string, readonly Node[]>>;

/** Code that moves slot nodes away from their element says here which slot they were in. */
export interface SlotAssigned {
  __kx_slots?: string;
}

const noSlots: SlotMap = Object.freeze({});

/** White space is no content. A text with nothing in it is: it waits for its value. */
export function isSlotable(node: Node): boolean {
  return node instanceof Element || (node instanceof Text && !/^\s+$/.test(node.data));
}

export function getSlotAssignment(node: Node & SlotAssigned): string {
  return node.__kx_slots ?? (node instanceof Element ? node.getAttribute('slot') : null) ?? '';
}

/** The comments between which a condition or a list of the page keeps its content, now and later. */
const isBlockEdge = (node: Node) => node instanceof Comment && /^\/?kx-bind-/.test(node.data);

/** For a component that takes its content elsewhere: what a condition or a list shows later has to follow. */
export function getSlotMapWithBlocks(element: Element): SlotMap {
  return mapSlots(element, (node) => isSlotable(node) || isBlockEdge(node));
}

/** How many nodes each slot has. A condition or a list that shows nothing yet counts as one, since it may do so later. */
export function countSlotNodes(element: Element): Readonly<Record<string, number>> {
  const mayShow = (node: Node) => node instanceof Comment && /^kx-bind-(?!slot)/.test(node.data);
  const count = (nodes: readonly Node[]) => nodes.filter(isSlotable).length || Number(nodes.some(mayShow));
  const slots = Object.entries(getSlotMapWithBlocks(element));
  return Object.fromEntries(slots.map(([name, nodes]) => [name, count(nodes)]));
}

export function getSlotMap(element: Element): SlotMap {
  return mapSlots(element, isSlotable);
}

function mapSlots(element: Element, isWanted: (node: Node) => boolean): SlotMap {
  if (!element.firstChild) return noSlots;
  // A page chooses the names of slots, so none of them may mean something to an object.
  const slots: Record<string, Node[]> = Object.create(null);
  for (const node of element.childNodes) {
    if (!isWanted(node)) continue;
    const slot = getSlotAssignment(node);
    const nodes = slots[slot];
    if (nodes) nodes.push(node);
    else slots[slot] = [node];
  }
  return slots;
}

let relocations = 0;

/** Permits, until it is taken back, to move slot nodes into their element. Take it back in a `finally`. */
export function allowSlotRelocation(allow: boolean): void {
  relocations += allow ? 1 : -1;
}

export function isSlotRelocationAllowed(): boolean {
  return relocations > 0;
}
