import type { FetchByKeysParameters, FetchByOffsetParameters } from './contract.ts';
import { findByKeys, findByOffset, findKeys, type RowSource } from './iteration.ts';

interface SourceClass {
  readonly prototype: RowSource<unknown, unknown>;
}

/** Adds key lookups to a provider class that has none, by iterating over the rows. */
export const FetchByKeysMixin = {
  applyMixin(providerClass: SourceClass): void {
    Object.assign(providerClass.prototype, {
      fetchByKeys(this: RowSource<unknown, unknown>, parameters: FetchByKeysParameters) {
        return findByKeys(this, parameters);
      },
      containsKeys(this: RowSource<unknown, unknown>, parameters: FetchByKeysParameters) {
        return findKeys(this, parameters);
      },
    });
  },
} as const;

/** Adds `fetchByOffset` to a provider class that can only start at the first row. */
export const FetchByOffsetMixin = {
  applyMixin(providerClass: SourceClass): void {
    Object.assign(providerClass.prototype, {
      fetchByOffset(this: RowSource<unknown, unknown>, parameters: FetchByOffsetParameters) {
        return findByOffset(this, parameters);
      },
    });
  },
} as const;
