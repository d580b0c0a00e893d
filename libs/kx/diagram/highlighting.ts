import type { DiagramOptions } from './diagramOptions.ts';
import type { DiagramItem } from './items/diagramItem.ts';
import type { DiagramLink } from './items/diagramLink.ts';
import type { DiagramNode } from './items/diagramNode.ts';
import type { DiagramPicture } from './items/picture.ts';

/**
 * Returns the items of the highlighted categories, and those that are highlighted with them. Undefined if there are no
 * such categories.
 */
export function findHighlighted(
  picture: DiagramPicture,
  options: DiagramOptions,
): ReadonlySet<DiagramItem> | undefined {
  const { highlightedCategories: wanted = [], highlightMatch, nodeHighlightMode, linkHighlightMode } = options;
  if (wanted.length === 0) return undefined;
  const found = new Set<DiagramItem>();
  const isMatch = (item: DiagramItem) => {
    const own = item.getCategories();
    const isShared = (category: string) => own.includes(category);
    return highlightMatch === 'any' ? wanted.some(isShared) : wanted.every(isShared);
  };
  const addLink = (link: DiagramLink | undefined) => {
    if (!link) return;
    found.add(link);
    if (linkHighlightMode !== 'linkAndNodes') return;
    for (const id of [link.getStartId(), link.getEndId()]) {
      const end = picture.nodes.get(id);
      if (end) found.add(end);
    }
  };
  const linksOf = ({ incomingLinkIds, outgoingLinkIds }: DiagramNode) => [
    ...(nodeHighlightMode === 'nodeAndIncomingLinks' || nodeHighlightMode === 'nodeAndLinks' ? incomingLinkIds : []),
    ...(nodeHighlightMode === 'nodeAndOutgoingLinks' || nodeHighlightMode === 'nodeAndLinks' ? outgoingLinkIds : []),
  ];
  for (const node of picture.nodes.values()) {
    if (!isMatch(node)) continue;
    found.add(node);
    for (const id of linksOf(node)) addLink(picture.links.get(id));
  }
  for (const link of picture.links.values()) if (isMatch(link)) addLink(link);
  return found;
}

/** Dims all nodes and links except for the highlighted ones. */
export class Highlighting {
  readonly #picture: DiagramPicture;
  #restore: (() => void) | undefined;

  constructor(picture: DiagramPicture) {
    this.#picture = picture;
  }

  show(bright: ReadonlySet<DiagramItem> | undefined, alpha: number): void {
    this.#restore?.();
    this.#restore = undefined;
    const { nodes, links, roots } = this.#picture;
    if (!bright || bright.size === nodes.size + links.size) return;
    this.#restore = roots.length === nodes.size ? this.#dimPanes(bright, alpha) : this.#dimItems(bright, alpha);
  }

  /** Moves as few items as possible: either the dimmed ones below the others, or the highlighted ones above them. */
  #dimPanes(bright: ReadonlySet<DiagramItem>, alpha: number): () => void {
    const { bottomPane, linksPane, nodesPane, topPane } = this.#picture;
    const links = [...this.#picture.links.values()];
    const nodes = [...this.#picture.nodes.values()];
    const areMostBright = bright.size > (nodes.length + links.length) / 2;
    const dimmed = areMostBright ? [bottomPane] : [linksPane, nodesPane];
    const target = areMostBright ? bottomPane : topPane;
    for (const pane of dimmed) pane.setAlpha(alpha);
    for (const item of [...links, ...nodes]) if (bright.has(item) !== areMostBright) target.addChild(item);
    return () => {
      for (const pane of dimmed) pane.setAlpha(1);
      // Restores the order, so that the same items are on top as before.
      for (const [pane, items] of [
        [linksPane, links],
        [nodesPane, nodes],
      ] as const) {
        for (const [index, item] of items.entries()) {
          if (item.getParent() === target) pane.addChildAt(item, Math.min(index, pane.getNumChildren()));
        }
      }
    };
  }

  #dimItems(bright: ReadonlySet<DiagramItem>, alpha: number): () => void {
    const items = [...this.#picture.nodes.values(), ...this.#picture.links.values()];
    for (const item of items) item.highlightItem(bright.has(item), alpha);
    return () => {
      for (const item of items) item.highlightItem(true, alpha);
    };
  }
}
