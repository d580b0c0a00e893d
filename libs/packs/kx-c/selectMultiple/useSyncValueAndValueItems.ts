import { useLayoutEffect, useRef } from 'preact/hooks';
import { Logger } from 'vdom-components/utils';
import type { AddBusyState } from '../formField/busyState.ts';
import {
  collectItems,
  findMissingKeys,
  hasItems,
  hasKeys,
  type Items,
  type Keys,
  keysOf,
  type RowSource,
  type Selection,
} from './selectedItems.ts';

interface SyncOptions extends Selection {
  readonly provider: RowSource | null;
  readonly setValue: (value: Keys | null) => void;
  readonly setValueItems: (items: Items | null) => void;
  readonly setIsLoading: (isLoading: boolean) => void;
  readonly addBusyState: AddBusyState;
}

/**
 * Keeps the selected keys and the selected rows in sync. If both change, the keys take precedence unless they are null.
 */
export function useSyncValueAndValueItems(options: SyncOptions): void {
  const { provider, value, valueItems, setValue, setValueItems, setIsLoading, addBusyState } = options;
  const previous = useRef<Pick<SyncOptions, 'provider' | 'value' | 'valueItems'>>(undefined);
  /** Identifies the latest synchronization. Rows fetched by earlier ones are ignored. */
  const latest = useRef<object>(undefined);

  const fetchItems = async (keys: Keys, source: RowSource, syncId: object) => {
    setIsLoading(true);
    const end = addBusyState('useSyncValueItems: calling fetchByKeys');
    try {
      const { results } = await source.fetchByKeys({ keys: findMissingKeys(keys, valueItems) });
      if (syncId === latest.current) setValueItems(collectItems(keys, valueItems, results));
    } catch (error) {
      if (syncId === latest.current) Logger.error(`SelectMultiple: fetchByKeys promise rejected: ${error}`);
    } finally {
      if (syncId === latest.current) setIsLoading(false);
      end?.();
    }
  };

  const syncItems = () => {
    const syncId = {};
    latest.current = syncId;
    if (hasKeys(value) && findMissingKeys(value, valueItems).size > 0) {
      if (provider) void fetchItems(value, provider, syncId);
      return;
    }
    setIsLoading(false);
    if (hasKeys(value)) setValueItems(collectItems(value, valueItems));
    else if (hasItems(valueItems)) setValueItems(null);
  };

  const syncValue = () => {
    if (hasItems(valueItems)) {
      const keys = keysOf(valueItems, value);
      if (keys !== value) setValue(keys);
    } else if (hasKeys(value)) {
      setValue(null);
    }
  };

  useLayoutEffect(() => {
    const before = previous.current;
    previous.current = { provider, value, valueItems };
    if (!before) {
      if (hasKeys(value)) syncItems();
      else if (hasItems(valueItems)) syncValue();
      return;
    }
    const hasNewValue = before.value !== value;
    const hasNewItems = before.valueItems !== valueItems;
    if (hasNewValue && hasNewItems && value === null) syncValue();
    else if (hasNewValue) syncItems();
    else if (hasNewItems) syncValue();
    // The new provider may have the rows that are missing.
    else if (before.provider !== provider && hasKeys(value) && findMissingKeys(value, valueItems).size > 0) syncItems();
  });

  useLayoutEffect(
    () => () => {
      latest.current = undefined;
    },
    [],
  );
}
