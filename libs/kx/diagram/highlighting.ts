/*
 * Picks the nodes and links that stand out by category and fades the rest. findHighlighted turns a
 * picture and the options into a set of items, which Highlighting.show can take together with the
 * opacity for the others. A Highlighting object belongs to one picture and stores the undo step of
 * its current effect, so that each call of show first returns the picture to its normal look.
 */
import type { DiagramOptions } from './diagramOptions.ts';
import type { DiagramItem } from './items/diagramItem.ts';
import type { DiagramLink } from './items/diagramLink.ts';
import type { DiagramNode } from './items/diagramNode.ts';
import type { DiagramPicture } from './items/picture.ts';

/**
 * Returns the items of the highlighted categories and, depending on the highlight modes, the links and nodes connected
 * to them. Undefined if no category is highlighted.
 */
export function findHighlighted(
  picture: DiagramPicture,
  options: DiagramOptions,
): ReadonlySet<DiagramItem> | undefined {
  const { highlightedCategories: categories = [], highlightMatch, nodeHighlightMode, linkHighlightMode } = options;
  // Without this check, an empty list would match every item below, because `every` is true for no
  // categories.
  if (categories.length === 0) return undefined;
  const highlightedItems = new Set<DiagramItem>();
  const isMatch = (item: DiagramItem) => {
    const itemCategories = item.getCategories();
    const isShared = (category: string) => itemCategories.includes(category);
    // With categories a and b, an item that has only a matches for 'any', but not for another
    // value or an unset one.
    return highlightMatch === 'any' ? categories.some(isShared) : categories.every(isShared);
  };
  const addLink = (link: DiagramLink | undefined) => {
    if (!link) return;
    highlightedItems.add(link);
    if (linkHighlightMode !== 'linkAndNodes') return;
    for (const id of [link.getStartId(), link.getEndId()]) {
      // The end nodes go straight into the set, so their own links aren't followed and the
      // highlighting stops there.
      const end = picture.nodes.get(id);
      if (end) highlightedItems.add(end);
    }
  };
  const linksOf = ({ incomingLinkIds, outgoingLinkIds }: DiagramNode) => [
    ...(nodeHighlightMode === 'nodeAndIncomingLinks' || nodeHighlightMode === 'nodeAndLinks' ? incomingLinkIds : []),
    ...(nodeHighlightMode === 'nodeAndOutgoingLinks' || nodeHighlightMode === 'nodeAndLinks' ? outgoingLinkIds : []),
  ];
  for (const node of picture.nodes.values()) {
    if (!isMatch(node)) continue;
    highlightedItems.add(node);
    for (const id of linksOf(node)) addLink(picture.links.get(id));
  }
  for (const link of picture.links.values()) if (isMatch(link)) addLink(link);
  return highlightedItems;
}

/** Dims all nodes and links except for the highlighted ones. */
export class Highlighting {
  readonly #picture: DiagramPicture;
  #restore: (() => void) | undefined;

  constructor(picture: DiagramPicture) {
    this.#picture = picture;
  }

  show(highlighted: ReadonlySet<DiagramItem> | undefined, alpha: number): void {
    this.#restore?.();
    this.#restore = undefined;
    const { nodes, links, roots } = this.#picture;
    // An empty set differs from undefined: it dims the whole picture.
    if (!highlighted || highlighted.size === nodes.size + links.size) return;
    this.#restore =
      roots.length === nodes.size ? this.#dimPanes(highlighted, alpha) : this.#dimItems(highlighted, alpha);
  }

  /**
   * Moves as few items as possible: either the dimmed ones to a pane beneath the others, or the highlighted ones to a
   * pane on top.
   */
  #dimPanes(highlighted: ReadonlySet<DiagramItem>, alpha: number): () => void {
    const { bottomPane, linksPane, nodesPane, topPane } = this.#picture;
    const links = [...this.#picture.links.values()];
    const nodes = [...this.#picture.nodes.values()];
    // With 7 of 10 items highlighted, the 3 others move to the bottom pane. With 5 or fewer, the
    // highlighted ones move to the top pane.
    const areMostHighlighted = highlighted.size > (nodes.length + links.length) / 2;
    const dimmed = areMostHighlighted ? [bottomPane] : [linksPane, nodesPane];
    const target = areMostHighlighted ? bottomPane : topPane;
    for (const pane of dimmed) pane.setAlpha(alpha);
    for (const item of [...links, ...nodes]) if (highlighted.has(item) !== areMostHighlighted) target.addChild(item);
    return () => {
      for (const pane of dimmed) pane.setAlpha(1);
      // Restores the order, so that the same items are on top as before.
      for (const [pane, items] of [
        [linksPane, links],
        [nodesPane, nodes],
      ] as const) {
        for (const [index, item] of items.entries()) {
          // Going through the items in their old order makes the index right. If a and c of a, b,
          // c were moved, a returns to 0 and then c to 2. Items that have left the target pane in
          // the meantime stay where they are.
          if (item.getParent() === target) pane.addChildAt(item, Math.min(index, pane.getNumChildren()));
        }
      }
    };
  }

  #dimItems(highlighted: ReadonlySet<DiagramItem>, alpha: number): () => void {
    const items = [...this.#picture.nodes.values(), ...this.#picture.links.values()];
    for (const item of items) item.highlightItem(highlighted.has(item), alpha);
    return () => {
      // The opacity has no effect here, since highlighted items get 1.
      for (const item of items) item.highlightItem(true, alpha);
    };
  }
}
