import type { Id } from '../../plx/component/contract.ts';
import { Container } from '../../plx/scene/container.ts';
import { KeyAwareSet } from '../../providers/keys/keyAwareSet.ts';
import { KeyMap } from '../../providers/keys/keyMap.ts';
import { styleLink, styleNode, stylePromotedLink } from '../diagramDefaults.ts';
import type { DiagramLinkOptions, DiagramNodeOptions } from '../diagramOptions.ts';
import { DiagramLink } from './diagramLink.ts';
import { DiagramNode } from './diagramNode.ts';
import type { DiagramView } from './view.ts';

/** Information about nodes that isn't part of their data. */
export interface PictureRules {
  isOpen(id: Id): boolean;
  /** Also true for nodes whose content isn't loaded yet. */
  isContainer(node: DiagramNodeOptions): boolean;
}

/**
 * Data of a promoted link, which represents links to nodes in closed containers. The drawn link shares the `_links`
 * list, so it's always up to date.
 */
interface Promoted extends DiagramLinkOptions {
  readonly _links: DiagramLinkOptions[];
}

/** Returns the same id for both directions: promoted links have no arrows, and two of them would overlap. */
const promotedIdOf = (start: Id, end: Id) =>
  `promoted ${[start, end]
    .map((id) => JSON.stringify(id))
    .sort()
    .join()}`;

const removeId = (list: Id[], id: Id) => {
  const index = list.indexOf(id);
  if (index >= 0) list.splice(index, 1);
};

/** The drawn nodes and links. Each full render creates a new picture, and leaves the old one unchanged. */
export class DiagramPicture {
  /** Contains everything that is drawn. */
  readonly root: Container;
  readonly bottomPane: Container;
  readonly linksPane: Container;
  readonly nodesPane: Container;
  readonly topPane: Container;
  readonly nodes = new KeyMap<Id, DiagramNode>();
  readonly links = new KeyMap<Id, DiagramLink>();
  readonly roots: DiagramNode[] = [];
  /** Removed items that are still fading out. */
  readonly #removed: Container[] = [];
  readonly #view: DiagramView;
  readonly #rules: PictureRules;
  /** Parents of all known nodes, including those in closed containers. */
  readonly #parentIds = new KeyMap<Id, Id>();
  /** Nodes whose categories are hidden. */
  readonly #hiddenIds = new KeyAwareSet<Id>();
  readonly #promoted = new KeyMap<Id, Promoted>();
  readonly #promotedIdOfLink = new KeyMap<Id, Id>();
  #hasClosedContainers = false;

  constructor(view: DiagramView, rules: PictureRules) {
    this.#view = view;
    this.#rules = rules;
    this.root = new Container(view.getCtx());
    const createPane = () => {
      const pane = new Container(view.getCtx());
      this.root.addChild(pane);
      return pane;
    };
    this.bottomPane = createPane();
    this.linksPane = createPane();
    this.nodesPane = createPane();
    this.topPane = createPane();
  }

  addNodes(data: readonly DiagramNodeOptions[], parent?: DiagramNode, index?: number): readonly DiagramNode[] {
    const added: DiagramNode[] = [];
    for (const nodeData of data) {
      this.#parentIds.set(nodeData.id, parent?.getId());
      const node = new DiagramNode(this.#view, styleNode(nodeData, this.#view.getOptions()));
      if (node.isHidden()) {
        this.#hiddenIds.add(nodeData.id);
        continue;
      }
      node.parent = parent;
      this.nodes.set(nodeData.id, node);
      added.push(node);
      const pane = parent ? parent.GetChildNodePane() : this.nodesPane;
      pane.addChild(node);
      this.fillContainer(node, nodeData);
    }
    const siblings = parent ? parent.children : this.roots;
    siblings.splice(index ?? siblings.length, 0, ...added);
    return added;
  }

  /** Adds the nodes of an open container. For a closed one, only stores the parents of its nodes. */
  fillContainer(node: DiagramNode, data: DiagramNodeOptions): void {
    node.isContainer = this.#rules.isContainer(data);
    if (!node.isContainer) return;
    const childNodes = data.nodes ?? [];
    if (childNodes.length > 0 && this.#rules.isOpen(data.id)) {
      node.setDisclosed(true);
      this.addNodes(childNodes, node);
    } else {
      this.#hasClosedContainers = true;
      this.storeParents(childNodes, data.id);
    }
  }

  /** Whether the node is drawn, or inside a closed container. */
  isKnown(id: Id): boolean {
    return this.#parentIds.has(id);
  }

  /**
   * Stores the parents of nodes in closed containers, so that links to these nodes end at the nearest visible
   * container.
   */
  storeParents(data: readonly DiagramNodeOptions[], parentId: Id): void {
    for (const { id, nodes } of data) {
      this.#parentIds.set(id, parentId);
      if (nodes) this.storeParents(nodes, id);
    }
  }

  /**
   * Adds links. If an end is in a closed container, the link ends at the container, and is merged with others between
   * the same ends. Returns the links that were drawn.
   */
  addLinks(data: readonly DiagramLinkOptions[]): readonly DiagramLink[] {
    const options = this.#view.getOptions();
    const changed = new Set<Id>();
    const added: DiagramLink[] = [];
    for (const linkData of data) {
      const promotedId = this.#promote(linkData);
      if (promotedId !== undefined) changed.add(promotedId);
      else if (this.nodes.has(linkData.startNode) && this.nodes.has(linkData.endNode)) {
        const link = new DiagramLink(this.#view, styleLink(linkData, options));
        if (!link.isHidden()) added.push(this.#draw(link));
      }
    }
    for (const id of changed) {
      const promoted = this.#promoted.get(id);
      if (promoted && !this.links.has(id)) {
        added.push(this.#draw(new DiagramLink(this.#view, stylePromotedLink(promoted, options), true)));
      }
    }
    return added;
  }

  /** Settles when all content that the application has promised is available. Undefined if nothing is pending. */
  getPendingContent(): Promise<unknown> | undefined {
    const pendingContent = [...this.nodes.values()].flatMap((node) => node.getPendingContent() ?? []);
    return pendingContent.length > 0 ? Promise.all(pendingContent) : undefined;
  }

  /** Returns the link itself, or the promoted link that represents it. */
  getLinkFor(id: Id): DiagramLink | undefined {
    return this.links.get(id) ?? this.links.get(this.#promotedIdOfLink.get(id));
  }

  removeNodes(data: readonly DiagramNodeOptions[]): void {
    for (const { id } of data) {
      const node = this.nodes.get(id);
      if (node) this.#removeNode(node);
      this.#parentIds.delete(id);
    }
  }

  removeLinks(data: readonly DiagramLinkOptions[]): void {
    for (const { id } of data) {
      const link = this.links.get(id);
      const promotedId = this.#promotedIdOfLink.get(id);
      const representedLinks = this.#promoted.get(promotedId)?._links;
      const promotedLink = this.links.get(promotedId);
      if (link) this.#remove(link);
      else if (representedLinks && promotedLink) {
        this.#promotedIdOfLink.delete(id);
        representedLinks.splice(
          representedLinks.findIndex((other) => other.id === id),
          1,
        );
        if (representedLinks.length === 0) this.#remove(promotedLink);
      }
    }
  }

  /** Call this when removed items are no longer visible. */
  destroyRemovedItems(): void {
    for (const item of this.#removed.splice(0)) item.destroy();
  }

  destroy(): void {
    this.destroyRemovedItems();
    this.root.removeFromParent();
    this.root.destroy();
  }

  /**
   * Adds a link to the promoted link that represents it. Returns the id of the promoted link, or undefined if the link
   * is drawn individually or not at all.
   */
  #promote(link: DiagramLinkOptions): Id | undefined {
    const { id, startNode, endNode } = link;
    const areDrawn = this.nodes.has(startNode) && this.nodes.has(endNode);
    const behavior = this.#view.getOptions().promotedLinkBehavior;
    if (areDrawn || !this.#hasClosedContainers || behavior === 'none') return undefined;
    const [start, end] = [this.#getVisible(startNode), this.#getVisible(endNode)];
    if (!start || !end || start === end) return undefined;
    const promotedId = promotedIdOf(start.getId(), end.getId());
    const existing = this.#promoted.get(promotedId);
    if (existing) existing._links.push(link);
    else {
      const ends = { startNode: start.getId(), endNode: end.getId() };
      this.#promoted.set(promotedId, { id: promotedId, ...ends, _links: [link] });
    }
    this.#promotedIdOfLink.set(id, promotedId);
    return promotedId;
  }

  /** Returns the node itself, or the nearest visible container around it. */
  #getVisible(id: Id): DiagramNode | undefined {
    for (let currentId = id; currentId !== undefined; currentId = this.#parentIds.get(currentId)) {
      const node = this.nodes.get(currentId);
      if (node || this.#hiddenIds.has(currentId)) return node;
    }
    return undefined;
  }

  #draw(link: DiagramLink): DiagramLink {
    const [start, end] = [this.nodes.get(link.getStartId()), this.nodes.get(link.getEndId())];
    start?.outgoingLinkIds.push(link.getId());
    end?.incomingLinkIds.push(link.getId());
    this.links.set(link.getId(), link);
    const startContainers: DiagramNode[] = [];
    for (let node = start?.parent; node; node = node.parent) startContainers.push(node);
    let group = end?.parent;
    while (group && !startContainers.includes(group)) group = group.parent;
    link.groupId = group?.getId();
    if (group) {
      // Draws the link beneath the nodes, unless an end is inside another container, which would cover the link.
      const isDirect = start?.parent === group && end?.parent === group;
      const pane = group.GetChildNodePane();
      pane.addChildAt(link, isDirect ? 0 : pane.getNumChildren());
    } else (start?.parent || end?.parent ? this.nodesPane : this.linksPane).addChild(link);
    link.render();
    return link;
  }

  /** Removes an item from the picture. It may still fade out, but its template is no longer updated. */
  #retire(item: DiagramNode | DiagramLink): void {
    item.removeFromParent();
    this.#removed.push(item);
    const { id, type } = item.getDataContext();
    this.#view.getOptions()._cleanTemplate?.(id, type);
  }

  #remove(link: DiagramLink): void {
    this.#retire(link);
    removeId(this.nodes.get(link.getStartId())?.outgoingLinkIds ?? [], link.getId());
    removeId(this.nodes.get(link.getEndId())?.incomingLinkIds ?? [], link.getId());
    this.links.delete(link.getId());
    for (const { id } of this.#promoted.get(link.getId())?._links ?? []) this.#promotedIdOfLink.delete(id);
    this.#promoted.delete(link.getId());
  }

  #removeNode(node: DiagramNode): void {
    for (const child of [...node.children]) this.#removeNode(child);
    for (const id of [...node.incomingLinkIds, ...node.outgoingLinkIds]) {
      const link = this.links.get(id);
      if (link) this.#remove(link);
    }
    const siblings = node.parent ? node.parent.children : this.roots;
    siblings.splice(siblings.indexOf(node), 1);
    this.#retire(node);
    this.nodes.delete(node.getId());
  }
}
