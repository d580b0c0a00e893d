import { convertRecord } from '../plx/base/index.ts';
import type { DiagramLinkOptions } from './diagramOptions.ts';
import { JsonDiagramDataSource, type JsonDiagramNode } from './jsonDiagramDataSource.ts';

type MaybePromise<Value> = Value | PromiseLike<Value>;

/** A list, a promise of one, or a function that returns either. */
export type ListSource<Item> = MaybePromise<readonly Item[]> | (() => MaybePromise<readonly Item[]>) | null | undefined;

export type ChildNodes = (parent: JsonDiagramNode) => MaybePromise<readonly JsonDiagramNode[] | null | undefined>;

/** Converts one of the application's own objects to a node. */
export type ToNode = (item: unknown) => JsonDiagramNode;

/** Converts one of the application's own objects to a link. */
export type ToLink = (item: unknown) => DiagramLinkOptions;

interface LocalOptions {
  /** Returns the children of nodes that don't list them. */
  readonly childNodes?: ChildNodes | null;
  readonly toNode?: ToNode | null;
  readonly toLink?: ToLink | null;
}

const resolve = async <Item>(source: ListSource<Item>): Promise<readonly Item[]> =>
  (await (typeof source === 'function' ? source() : source)) ?? [];

const toRecords = <Item extends object>(
  items: readonly Item[],
  convert: ((item: unknown) => Item) | null | undefined,
  elementName: string,
) => items.map((item) => convertRecord(convert ? { ...convert(item), _itemData: item } : item, elementName));

/** Data source for the nodes and links of an element, and for child nodes that the application provides on demand. */
export class LocalDiagramDataSource extends JsonDiagramDataSource {
  readonly #childNodes: ChildNodes | null | undefined;

  constructor(
    nodes: ListSource<JsonDiagramNode>,
    links: ListSource<DiagramLinkOptions>,
    { childNodes, toNode, toLink }: LocalOptions = {},
  ) {
    super(undefined, {
      async childData(parent) {
        if (parent) return { nodes: toRecords((await childNodes?.(parent)) ?? [], toNode, 'kx-diagram-node') };
        const [ownNodes, ownLinks] = await Promise.all([resolve(nodes), resolve(links)]);
        return {
          nodes: toRecords(ownNodes, toNode, 'kx-diagram-node'),
          links: toRecords(ownLinks, toLink, 'kx-diagram-link'),
        };
      },
    });
    this.#childNodes = childNodes;
  }

  /** Without a callback, a node has only the children that it lists. */
  override getChildCount(parent?: JsonDiagramNode): number {
    return parent && !this.#childNodes ? (parent.nodes?.length ?? 0) : super.getChildCount(parent);
  }
}
