/*
 * Lets a provider stand in front of another one and change only part of its behaviour. Calls go
 * straight to the wrapped provider, while events take a detour: follow listens to the source and
 * hands the details to onMutation or onRefresh, which dispatch a new event from the wrapper
 * itself. A subclass can therefore translate events by overriding those two methods.
 */
import type {
  Capabilities,
  ContainsKeysResults,
  DataProvider,
  FetchByKeysParameters,
  FetchByKeysResults,
  FetchByOffsetParameters,
  FetchByOffsetResults,
  FetchListIterable,
  FetchListParameters,
  ProviderOptions,
} from './contract.ts';
import {
  type DataProviderEvents,
  DataProviderMutationEvent,
  DataProviderRefreshEvent,
  type MutationDetail,
  type ProviderEvent,
  type RefreshDetail,
} from './events.ts';
import { ProviderEventTarget } from './eventTarget.ts';
import { KeyAwareSet } from './keys/keyAwareSet.ts';
import { KeyMap } from './keys/keyMap.ts';

/** Forwards all calls to another provider. Subclasses override the methods that they change. */
export abstract class ProviderWrapper<
    Key,
    Row,
    Events extends DataProviderEvents<Key, Row> = DataProviderEvents<Key, Row>,
  >
  extends ProviderEventTarget<Events>
  implements DataProvider<Key, Row>
{
  constructor(protected readonly provider: DataProvider<Key, Row>) {
    super();
  }

  /**
   * Returns the wrapped provider, for callers that need more than its rows. Undefined if the source isn't a wrapper.
   */
  static providerIn(source: unknown): unknown {
    // Unwraps one level only: for a wrapper around a wrapper, the result is the inner wrapper.
    return source instanceof ProviderWrapper ? source.provider : undefined;
  }

  get options(): ProviderOptions {
    // Providers may leave their options out. Callers then get an empty object, and needn't check
    // for undefined.
    return this.provider.options ?? {};
  }

  fetchFirst(parameters?: FetchListParameters): FetchListIterable<Key, Row> {
    return this.provider.fetchFirst(parameters);
  }

  fetchByKeys(parameters: FetchByKeysParameters<Key>): Promise<FetchByKeysResults<Key, Row>> {
    return this.provider.fetchByKeys(parameters);
  }

  containsKeys(parameters: FetchByKeysParameters<Key>): Promise<ContainsKeysResults<Key>> {
    return this.provider.containsKeys(parameters);
  }

  fetchByOffset(parameters: FetchByOffsetParameters): Promise<FetchByOffsetResults<Key, Row>> {
    return this.provider.fetchByOffset(parameters);
  }

  getTotalSize(): Promise<number> {
    return this.provider.getTotalSize();
  }

  isEmpty(): 'yes' | 'no' | 'unknown' {
    return this.provider.isEmpty();
  }

  getCapability<Name extends keyof Capabilities>(name: Name): Capabilities[Name] | null {
    return this.provider.getCapability(name);
  }

  createOptimizedKeySet(initialKeys?: Iterable<Key>): Set<Key> {
    // The wrapped provider's own kind of set comes first. The method is optional, and if it's
    // absent, the fallback gets the same initial keys.
    return this.provider.createOptimizedKeySet?.(initialKeys) ?? new KeyAwareSet(initialKeys);
  }

  createOptimizedKeyMap<Value>(initialEntries?: Iterable<readonly [Key, Value]>): Map<Key, Value> {
    return this.provider.createOptimizedKeyMap?.(initialEntries) ?? new KeyMap(initialEntries);
  }

  /**
   * An override can pass on a changed detail, or hold the event back by not dispatching anything.
   */
  protected onMutation(detail: MutationDetail<Key, Row>): void {
    this.dispatchEvent(new DataProviderMutationEvent(detail));
  }

  protected onRefresh(detail: RefreshDetail<Key> | undefined): void {
    this.dispatchEvent(new DataProviderRefreshEvent(detail));
  }

  /**
   * Starts to listen, and returns the function that ends it. Until that is called, the source
   * keeps this wrapper reachable through the two listeners.
   */
  protected override follow(): () => void {
    // A mutation without a detail becomes an empty object, so onMutation can rely on getting one.
    // A refresh may pass undefined on.
    const onMutate = ({ detail }: ProviderEvent<MutationDetail<Key, Row>>) => this.onMutation(detail ?? {});
    const onRefresh = ({ detail }: ProviderEvent<RefreshDetail<Key>>) => this.onRefresh(detail);
    this.provider.addEventListener('mutate', onMutate);
    this.provider.addEventListener('refresh', onRefresh);
    // Removal needs the same function objects that were added, which is why both listeners are
    // constants.
    return () => {
      this.provider.removeEventListener('mutate', onMutate);
      this.provider.removeEventListener('refresh', onRefresh);
    };
  }
}
