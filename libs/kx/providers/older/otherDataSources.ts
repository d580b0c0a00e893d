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
