import type { DiagramLinkOptions } from './diagramOptions.ts';
import { JsonDiagramDataSource, type JsonDiagramNode } from './jsonDiagramDataSource.ts';

type Wait<Value> = Value | PromiseLike<Value>;

/** A list, or what it comes from. */
export type ListSource<Item> = Wait<readonly Item[]> | (() => Wait<readonly Item[]>) | null | undefined;

export type ChildNodes = (parent: JsonDiagramNode) => Wait<readonly JsonDiagramNode[] | null | undefined>;

const resolve = async <Item>(source: ListSource<Item>): Promise<readonly Item[]> =>
  (await (typeof source === 'function' ? source() : source)) ?? [];

/** The nodes and links that an element was given, and what its page says of the nodes below them. */
export class LocalDiagramDataSource extends JsonDiagramDataSource {
  readonly #childNodes: ChildNodes | null | undefined;

  constructor(
    nodes: ListSource<JsonDiagramNode>,
    links: ListSource<DiagramLinkOptions>,
    childNodes?: ChildNodes | null,
  ) {
    super(undefined, {
      async childData(parent) {
        if (parent) return { nodes: (await childNodes?.(parent)) ?? [] };
        const [ownNodes, ownLinks] = await Promise.all([resolve(nodes), resolve(links)]);
        return { nodes: ownNodes, links: ownLinks };
      },
    });
    this.#childNodes = childNodes;
  }

  /** Without a callback, nodes hold what they say. */
  override getChildCount(parent?: JsonDiagramNode): number {
    return parent && !this.#childNodes ? (parent.nodes?.length ?? 0) : super.getChildCount(parent);
  }
}
