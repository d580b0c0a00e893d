import { _registerLegacyNamespaceProp } from '../kernel/namespace.ts';
import { KeyMap } from '../providers/keys/keyMap.ts';
import { type DiagramData, DiagramDataSource } from '../providers/older/otherDataSources.ts';
import type { DiagramLinkOptions, DiagramNodeOptions } from './diagramOptions.ts';

export interface JsonDiagramNode extends Omit<DiagramNodeOptions, 'nodes'> {
  /** Undefined while the children are unknown. An empty list means that there are none. */
  nodes?: readonly JsonDiagramNode[] | null;
}

export type JsonDiagramData = DiagramData<JsonDiagramNode, DiagramLinkOptions>;

export interface JsonDiagramOptions {
  /** Loads the children of a node, or the top level if there is no node. Links can be included in both cases. */
  readonly childData?: (parent?: JsonDiagramNode) => PromiseLike<JsonDiagramData | undefined>;
}

/** Plain nodes and links, parts of which can be loaded on demand. Loaded nodes are stored in their parents. */
export class JsonDiagramDataSource extends DiagramDataSource<JsonDiagramNode, DiagramLinkOptions> {
  readonly #load: JsonDiagramOptions['childData'];
  /** Known nodes by id, since callers may pass copies. */
  readonly #nodes = new KeyMap<unknown, JsonDiagramNode>();
  /** Pending requests by the id of the parent node. The id is undefined for the top level. */
  readonly #pendingRequests = new KeyMap<unknown, PromiseLike<JsonDiagramData | undefined>>();

  constructor(data?: JsonDiagramData, { childData }: JsonDiagramOptions = {}) {
    super(data);
    this.#load = childData;
  }

  override getData(parent?: JsonDiagramNode): PromiseLike<JsonDiagramData | undefined> {
    const knownData = parent ? { nodes: this.#find(parent).nodes } : this.data;
    if (this.#load && !(parent ? knownData?.nodes : knownData)) {
      return this.#pendingRequests.get(parent?.id) ?? this.#fetch(this.#load, parent);
    }
    this.#indexNodes(knownData?.nodes);
    return Promise.resolve(knownData);
  }

  override getChildCount(parent?: JsonDiagramNode): number {
    if (!parent) return -1;
    return this.#find(parent).nodes?.length ?? (this.#load ? -1 : 0);
  }

  override getDescendantsConnectivity(): 'unknown' {
    return 'unknown';
  }

  #find(node: JsonDiagramNode): JsonDiagramNode {
    return this.#nodes.get(node.id) ?? node;
  }

  /** If the request fails, the caller gets the error, and the next call tries again. */
  #fetch(
    load: NonNullable<JsonDiagramOptions['childData']>,
    parent?: JsonDiagramNode,
  ): PromiseLike<JsonDiagramData | undefined> {
    const id = parent?.id;
    const request = load(parent);
    this.#pendingRequests.set(id, request);
    request.then(
      (result) => {
        this.#pendingRequests.delete(id);
        this.#store(result, parent);
      },
      () => this.#pendingRequests.delete(id),
    );
    return request;
  }

  #store(result: JsonDiagramData | undefined, parent: JsonDiagramNode | undefined): void {
    if (!result) return;
    const { nodes, links } = result;
    if (nodes) {
      if (parent) this.#find(parent).nodes = nodes;
      else this.data = { ...this.data, nodes };
      this.#indexNodes(nodes);
    }
    if (links) this.data = { ...this.data, links: [...(this.data?.links ?? []), ...links] };
    this.data ??= {};
    this.handleEvent('add', { data: result, parentId: parent?.id, index: 0 });
  }

  #indexNodes(nodes: readonly JsonDiagramNode[] | null | undefined): void {
    if (!this.#load) return;
    for (const node of nodes ?? []) this.#nodes.set(node.id, node);
  }
}

_registerLegacyNamespaceProp('JsonDiagramDataSource', JsonDiagramDataSource);
