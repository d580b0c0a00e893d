import { toFittingRecord } from '../plx/base/index.ts';
import type { DiagramLinkOptions } from './diagramOptions.ts';
import { JsonDiagramDataSource, type JsonDiagramNode } from './jsonDiagramDataSource.ts';

type Wait<Value> = Value | PromiseLike<Value>;

/** A list, or what it comes from. */
export type ListSource<Item> = Wait<readonly Item[]> | (() => Wait<readonly Item[]>) | null | undefined;

export type ChildNodes = (parent: JsonDiagramNode) => Wait<readonly JsonDiagramNode[] | null | undefined>;

/** Says how something that the page has in a form of its own is to be drawn. */
export type ToNode = (item: unknown) => JsonDiagramNode;
export type ToLink = (item: unknown) => DiagramLinkOptions;

interface LocalOptions {
  /** Says what a node holds that doesn't say so itself. */
  readonly childNodes?: ChildNodes | null;
  readonly toNode?: ToNode | null;
  readonly toLink?: ToLink | null;
}

const resolve = async <Item>(source: ListSource<Item>): Promise<readonly Item[]> =>
  (await (typeof source === 'function' ? source() : source)) ?? [];

const describe = <Item extends object>(
  items: readonly Item[],
  to: ((item: unknown) => Item) | null | undefined,
  elementName: string,
) => items.map((item) => toFittingRecord(to ? { ...to(item), _itemData: item } : item, elementName));

/** The nodes and links that an element was given, and what its page says of the nodes below them. */
export class LocalDiagramDataSource extends JsonDiagramDataSource {
  readonly #childNodes: ChildNodes | null | undefined;

  constructor(
    nodes: ListSource<JsonDiagramNode>,
    links: ListSource<DiagramLinkOptions>,
    { childNodes, toNode, toLink }: LocalOptions = {},
  ) {
    super(undefined, {
      async childData(parent) {
        if (parent) return { nodes: describe((await childNodes?.(parent)) ?? [], toNode, 'kx-diagram-node') };
        const [ownNodes, ownLinks] = await Promise.all([resolve(nodes), resolve(links)]);
        return {
          nodes: describe(ownNodes, toNode, 'kx-diagram-node'),
          links: describe(ownLinks, toLink, 'kx-diagram-link'),
        };
      },
    });
    this.#childNodes = childNodes;
  }

  /** Without a callback, nodes hold what they say. */
  override getChildCount(parent?: JsonDiagramNode): number {
    return parent && !this.#childNodes ? (parent.nodes?.length ?? 0) : super.getChildCount(parent);
  }
}
