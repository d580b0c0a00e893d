import { _registerLegacyNamespaceProp } from '../kernel/namespace.ts';
import { KeyMap } from '../providers/keys/keyMap.ts';
import { type DiagramData, DiagramDataSource } from '../providers/older/otherDataSources.ts';
import type { DiagramLinkOptions, DiagramNodeOptions } from './diagramOptions.ts';

export interface JsonDiagramNode extends Omit<DiagramNodeOptions, 'nodes'> {
  /** Not set while nobody knows what the node holds. An empty list says that it holds nothing. */
  nodes?: readonly JsonDiagramNode[] | null;
}

export type JsonDiagramData = DiagramData<JsonDiagramNode, DiagramLinkOptions>;

export interface JsonDiagramOptions {
  /** Loads what a node holds or, without a node, what stands at the top. Links can come along with either. */
  readonly childData?: (parent?: JsonDiagramNode) => PromiseLike<JsonDiagramData | undefined>;
}

/** Plain nodes and links, parts of which can wait until somebody wants to see them. What is loaded is written into the nodes. */
export class JsonDiagramDataSource extends DiagramDataSource<JsonDiagramNode, DiagramLinkOptions> {
  readonly #load: JsonDiagramOptions['childData'];
  /** Callers may hold copies. */
  readonly #nodes = new KeyMap<unknown, JsonDiagramNode>();
  /** By the id of the node; undefined stands for the top. */
  readonly #loading = new KeyMap<unknown, PromiseLike<JsonDiagramData | undefined>>();

  constructor(data?: JsonDiagramData, { childData }: JsonDiagramOptions = {}) {
    super(data);
    this.#load = childData;
  }

  override getData(parent?: JsonDiagramNode): PromiseLike<JsonDiagramData | undefined> {
    const known = parent ? { nodes: this.#find(parent).nodes } : this.data;
    if (this.#load && !(parent ? known?.nodes : known)) {
      return this.#loading.get(parent?.id) ?? this.#fetch(this.#load, parent);
    }
    this.#remember(known?.nodes);
    return Promise.resolve(known);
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

  /** What fails to load can be asked for again. The caller is told of the failure. */
  #fetch(
    load: NonNullable<JsonDiagramOptions['childData']>,
    parent?: JsonDiagramNode,
  ): PromiseLike<JsonDiagramData | undefined> {
    const id = parent?.id;
    const loading = load(parent);
    this.#loading.set(id, loading);
    loading.then(
      (result) => {
        this.#loading.delete(id);
        this.#store(result, parent);
      },
      () => this.#loading.delete(id),
    );
    return loading;
  }

  #store(result: JsonDiagramData | undefined, parent: JsonDiagramNode | undefined): void {
    if (!result) return;
    const { nodes, links } = result;
    if (nodes) {
      if (parent) this.#find(parent).nodes = nodes;
      else this.data = { ...this.data, nodes };
      this.#remember(nodes);
    }
    if (links) this.data = { ...this.data, links: [...(this.data?.links ?? []), ...links] };
    this.data ??= {};
    this.handleEvent('add', { data: result, parentId: parent?.id, index: 0 });
  }

  #remember(nodes: readonly JsonDiagramNode[] | null | undefined): void {
    if (!this.#load) return;
    for (const node of nodes ?? []) this.#nodes.set(node.id, node);
  }
}

_registerLegacyNamespaceProp('JsonDiagramDataSource', JsonDiagramDataSource);
