import { EventSourceBase } from '../../kernel/eventSource.ts';

/** The base of sources of nodes below nodes that are older than data providers. */
export abstract class TreeDataSource<Events extends object = Record<string, unknown>> extends EventSourceBase<Events> {
  constructor(public data?: unknown) {
    super();
  }
}

/** The base of sources of cells in rows and columns. */
export abstract class DataGridDataSource<
  Events extends object = Record<string, unknown>,
> extends EventSourceBase<Events> {
  constructor(public data?: unknown) {
    super();
  }
}

export interface DiagramData<Node = unknown, Link = unknown> {
  readonly nodes?: readonly Node[] | null | undefined;
  readonly links?: readonly Link[] | null | undefined;
}

/** Nodes and links that have come, changed or gone. */
export interface DiagramChange<Node = unknown, Link = unknown> {
  readonly data: DiagramData<Node, Link>;
  /** The container whose children these are; undefined at the top. */
  readonly parentId?: unknown;
  /** Where new nodes stand among the children. */
  readonly index?: number;
}

interface DiagramEvents<Node, Link> {
  readonly add: DiagramChange<Node, Link>;
  readonly remove: DiagramChange<Node, Link>;
  readonly change: DiagramChange<Node, Link>;
}

/** The base of sources of nodes, which can hold others, and the links between them. */
export abstract class DiagramDataSource<Node = unknown, Link = unknown> extends EventSourceBase<
  DiagramEvents<Node, Link>
> {
  constructor(public data?: DiagramData<Node, Link>) {
    super();
  }

  /** What a node holds or, without a node, what stands at the top. */
  abstract getData(parent?: Node): PromiseLike<DiagramData<Node, Link> | undefined>;

  /** -1 while that is unknown. */
  abstract getChildCount(parent?: Node): number;

  /** Whether links lead from what a node holds to what other nodes hold. */
  abstract getDescendantsConnectivity(parent?: Node): 'connected' | 'disjoint' | 'unknown';
}
