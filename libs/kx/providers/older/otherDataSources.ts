import { EventSourceBase } from '../../kernel/eventSource.ts';

/** Base class of tree sources, which are an older interface than data providers. */
export abstract class TreeDataSource<Events extends object = Record<string, unknown>> extends EventSourceBase<Events> {
  constructor(public data?: unknown) {
    super();
  }
}

/** Base class of sources with cells in rows and columns. */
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

/** Added, changed or removed nodes and links. */
export interface DiagramChange<Node = unknown, Link = unknown> {
  readonly data: DiagramData<Node, Link>;
  /** Container of these nodes and links. Undefined at the top level. */
  readonly parentId?: unknown;
  /** Position of new nodes among the children. */
  readonly index?: number;
}

interface DiagramEvents<Node, Link> {
  readonly add: DiagramChange<Node, Link>;
  readonly remove: DiagramChange<Node, Link>;
  readonly change: DiagramChange<Node, Link>;
}

/** Base class of sources with nodes, which can contain other nodes, and links between them. */
export abstract class DiagramDataSource<Node = unknown, Link = unknown> extends EventSourceBase<
  DiagramEvents<Node, Link>
> {
  constructor(public data?: DiagramData<Node, Link>) {
    super();
  }

  /** Returns the contents of a node or, without a node, the top level. */
  abstract getData(parent?: Node): PromiseLike<DiagramData<Node, Link> | undefined>;

  /** -1 if unknown. */
  abstract getChildCount(parent?: Node): number;

  /** Whether links connect the contents of a node with the contents of other nodes. */
  abstract getDescendantsConnectivity(parent?: Node): 'connected' | 'disjoint' | 'unknown';
}
