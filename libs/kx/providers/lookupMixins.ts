import type { FetchByKeysParameters, FetchByOffsetParameters } from './contract.ts';
import { findByKeys, findByOffset, findKeys, type RowSource } from './iteration.ts';

interface SourceClass {
  readonly prototype: RowSource<unknown, unknown>;
}

/** For a class of providers that cannot look keys up: finds them by going through the rows. */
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

/** For a class of providers that cannot begin at any place: goes there from the first row. */
export const FetchByOffsetMixin = {
  applyMixin(providerClass: SourceClass): void {
    Object.assign(providerClass.prototype, {
      fetchByOffset(this: RowSource<unknown, unknown>, parameters: FetchByOffsetParameters) {
        return findByOffset(this, parameters);
      },
    });
  },
} as const;
