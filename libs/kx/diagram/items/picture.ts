import type { Id } from '../../plx/component/contract.ts';
import { Container } from '../../plx/scene/container.ts';
import { KeyAwareSet } from '../../providers/keys/keyAwareSet.ts';
import { KeyMap } from '../../providers/keys/keyMap.ts';
import { styleLink, styleNode, stylePromotedLink } from '../diagramDefaults.ts';
import type { DiagramLinkOptions, DiagramNodeOptions } from '../diagramOptions.ts';
import { DiagramLink } from './diagramLink.ts';
import { DiagramNode } from './diagramNode.ts';
import type { DiagramView } from './view.ts';

/** What the diagram knows of the nodes besides their data. */
export interface PictureRules {
  isOpen(id: Id): boolean;
  /** Also nodes whose content is not loaded yet are containers. */
  isContainer(node: DiagramNodeOptions): boolean;
}

/** Shared with the link that is drawn for it, which thus always knows what it stands for. */
interface Promoted extends DiagramLinkOptions {
  readonly _links: DiagramLinkOptions[];
}

/** The same in both directions: such a link has no arrow, and two would lie over each other. */
const promotedIdOf = (start: Id, end: Id) =>
  `promoted ${[start, end]
    .map((id) => JSON.stringify(id))
    .sort()
    .join()}`;

const drop = (list: Id[], id: Id) => {
  const at = list.indexOf(id);
  if (at >= 0) list.splice(at, 1);
};

/** The nodes and links that are drawn. Each full render begins a new one, and the old one stays as it is until then. */
export class DiagramPicture {
  /** All that is drawn. */
  readonly root: Container;
  readonly bottomPane: Container;
  readonly linksPane: Container;
  readonly nodesPane: Container;
  readonly topPane: Container;
  readonly nodes = new KeyMap<Id, DiagramNode>();
  readonly links = new KeyMap<Id, DiagramLink>();
  readonly roots: DiagramNode[] = [];
  /** What has gone, as long as it can be seen going. */
  readonly #gone: Container[] = [];
  readonly #view: DiagramView;
  readonly #rules: PictureRules;
  /** Of all nodes that are known, those in closed containers included. */
  readonly #parentIds = new KeyMap<Id, Id>();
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
    for (const own of data) {
      this.#parentIds.set(own.id, parent?.getId());
      const node = new DiagramNode(this.#view, styleNode(own, this.#view.getOptions()));
      if (node.isHidden()) {
        this.#hiddenIds.add(own.id);
        continue;
      }
      node.parent = parent;
      this.nodes.set(own.id, node);
      added.push(node);
      const pane = parent ? parent.GetChildNodePane() : this.nodesPane;
      pane.addChild(node);
      this.fillContainer(node, own);
    }
    const siblings = parent ? parent.children : this.roots;
    siblings.splice(index ?? siblings.length, 0, ...added);
    return added;
  }

  /** Adds what an open container holds. Of a closed one it is only noted where its nodes are. */
  fillContainer(node: DiagramNode, data: DiagramNodeOptions): void {
    node.isContainer = this.#rules.isContainer(data);
    if (!node.isContainer) return;
    const inside = data.nodes ?? [];
    if (inside.length > 0 && this.#rules.isOpen(data.id)) {
      node.setDisclosed(true);
      this.addNodes(inside, node);
    } else {
      this.#hasClosedContainers = true;
      this.noteNodes(inside, data.id);
    }
  }

  /** Whether the node is drawn, or inside a closed container. */
  isKnown(id: Id): boolean {
    return this.#parentIds.has(id);
  }

  /** Remembers where nodes are that nobody sees, so that their links end at what is drawn around them. */
  noteNodes(data: readonly DiagramNodeOptions[], parentId: Id): void {
    for (const { id, nodes } of data) {
      this.#parentIds.set(id, parentId);
      if (nodes) this.noteNodes(nodes, id);
    }
  }

  /** Links that lead into closed containers end there, and those that do so together become one. Returns what was drawn. */
  addLinks(data: readonly DiagramLinkOptions[]): readonly DiagramLink[] {
    const options = this.#view.getOptions();
    const changed = new Set<Id>();
    const added: DiagramLink[] = [];
    for (const own of data) {
      const promotedId = this.#promote(own);
      if (promotedId !== undefined) changed.add(promotedId);
      else if (this.nodes.has(own.startNode) && this.nodes.has(own.endNode)) {
        const link = new DiagramLink(this.#view, styleLink(own, options));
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

  /** Settles when all is there that the page has promised to draw. Undefined where nothing has to be waited for. */
  getComingContent(): Promise<unknown> | undefined {
    const coming = [...this.nodes.values()].flatMap((node) => node.getComingContent() ?? []);
    return coming.length > 0 ? Promise.all(coming) : undefined;
  }

  /** The link itself, or the one that stands for it. */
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
      const carried = this.#promoted.get(promotedId)?._links;
      const carrier = this.links.get(promotedId);
      if (link) this.#remove(link);
      else if (carried && carrier) {
        this.#promotedIdOfLink.delete(id);
        carried.splice(
          carried.findIndex((other) => other.id === id),
          1,
        );
        if (carried.length === 0) this.#remove(carrier);
      }
    }
  }

  /** To be called when nothing of it is on show any more. */
  forgetGone(): void {
    for (const item of this.#gone.splice(0)) item.destroy();
  }

  destroy(): void {
    this.forgetGone();
    this.root.removeFromParent();
    this.root.destroy();
  }

  /** The id of the link that stands for this one. Undefined where it is drawn by itself, or not at all. */
  #promote(link: DiagramLinkOptions): Id | undefined {
    const { id, startNode, endNode } = link;
    const areDrawn = this.nodes.has(startNode) && this.nodes.has(endNode);
    const behavior = this.#view.getOptions().promotedLinkBehavior;
    if (areDrawn || !this.#hasClosedContainers || behavior === 'none') return undefined;
    const [start, end] = [this.#getVisible(startNode), this.#getVisible(endNode)];
    if (!start || !end || start === end) return undefined;
    const promotedId = promotedIdOf(start.getId(), end.getId());
    const known = this.#promoted.get(promotedId);
    if (known) known._links.push(link);
    else {
      const ends = { startNode: start.getId(), endNode: end.getId() };
      this.#promoted.set(promotedId, { id: promotedId, ...ends, _links: [link] });
    }
    this.#promotedIdOfLink.set(id, promotedId);
    return promotedId;
  }

  /** The node itself or, in a closed container, the nearest one around it that is drawn. */
  #getVisible(id: Id): DiagramNode | undefined {
    for (let at = id; at !== undefined; at = this.#parentIds.get(at)) {
      const node = this.nodes.get(at);
      if (node || this.#hiddenIds.has(at)) return node;
    }
    return undefined;
  }

  #draw(link: DiagramLink): DiagramLink {
    const [start, end] = [this.nodes.get(link.getStartId()), this.nodes.get(link.getEndId())];
    start?.outgoingLinkIds.push(link.getId());
    end?.incomingLinkIds.push(link.getId());
    this.links.set(link.getId(), link);
    const around: DiagramNode[] = [];
    for (let node = start?.parent; node; node = node.parent) around.push(node);
    let group = end?.parent;
    while (group && !around.includes(group)) group = group.parent;
    link.groupId = group?.getId();
    if (group) {
      // Below the nodes, unless it has to leave or enter a container that lies over it.
      const isDirect = start?.parent === group && end?.parent === group;
      const pane = group.GetChildNodePane();
      pane.addChildAt(link, isDirect ? 0 : pane.getNumChildren());
    } else (start?.parent || end?.parent ? this.nodesPane : this.linksPane).addChild(link);
    link.render();
    return link;
  }

  /** It may be seen going, but hears of nothing any more. */
  #retire(item: DiagramNode | DiagramLink): void {
    item.removeFromParent();
    this.#gone.push(item);
    const { id, type } = item.getDataContext();
    this.#view.getOptions()._cleanTemplate?.(id, type);
  }

  #remove(link: DiagramLink): void {
    this.#retire(link);
    drop(this.nodes.get(link.getStartId())?.outgoingLinkIds ?? [], link.getId());
    drop(this.nodes.get(link.getEndId())?.incomingLinkIds ?? [], link.getId());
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
