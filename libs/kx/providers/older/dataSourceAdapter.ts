/*
 * Ties a provider's listeners to its lifetime: `listen` registers a handler with the source and
 * stores a function that removes it, and `destroy` calls the stored functions.
 */
import type { EventSourceBase } from '../../kernel/eventSource.ts';
import type { DataProviderEvents } from '../events.ts';
import { ProviderEventTarget } from '../eventTarget.ts';

/** Base class of providers for older data sources. They follow their source until they are destroyed. */
export abstract class DataSourceAdapter<SourceEvents extends object, Key, Row> extends ProviderEventTarget<
  DataProviderEvents<Key, Row>
> {
  readonly #source: EventSourceBase<SourceEvents>;
  readonly #endFunctions: (() => void)[] = [];

  constructor(source: EventSourceBase<SourceEvents>) {
    super();
    this.#source = source;
  }

  destroy(): void {
    // `splice(0)` empties the list as it returns the functions, so a second call does nothing.
    for (const end of this.#endFunctions.splice(0)) end();
  }

  protected listen<Type extends keyof SourceEvents>(type: Type, handler: (payload: SourceEvents[Type]) => void): void {
    this.#source.on(type, handler, this);
    // Passes the same handler and context as `on`, so that exactly this listener is removed.
    this.#endFunctions.push(() => this.#source.off(type, handler, this));
  }
}
