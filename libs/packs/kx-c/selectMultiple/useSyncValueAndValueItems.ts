/*
 * Compares provider, keys and rows with those of the previous render, by identity, and derives
 * whichever side is out of date from the other. `syncItems` finds the rows for the keys, through
 * `fetchItems` if some are missing, and `syncValue` takes the keys from the rows. Each run of
 * `syncItems` puts a new object into `latest`, which outdates the requests of earlier runs.
 */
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

  const fetchItems = async (selectedKeys: Keys, keys: Keys, source: RowSource, syncId: object) => {
    setIsLoading(true);
    const end = addBusyState('useSyncValueItems: calling fetchByKeys');
    try {
      const { results } = await source.fetchByKeys({ keys });
      // Rows that the provider doesn't have keep their last known text.
      const otherItems = new Map([...(valueItems ?? [])].filter(([key]) => !results.has(key)));
      if (syncId === latest.current) setValueItems(collectItems(selectedKeys, otherItems, results));
    } catch (error) {
      if (syncId === latest.current) Logger.error(`SelectMultiple: fetchByKeys promise rejected: ${error}`);
    } finally {
      // An outdated request must not end the loading state of a newer one, but it still has to end
      // its own busy state.
      if (syncId === latest.current) setIsLoading(false);
      end?.();
    }
  };

  /** With a new provider, all rows are fetched again, because their texts may differ there. */
  const syncItems = (hasNewProvider = false) => {
    const syncId = {};
    // Happens even if nothing has to be fetched, so that clearing the value also outdates pending
    // requests.
    latest.current = syncId;
    const keys = hasKeys(value) ? findMissingKeys(value, hasNewProvider ? null : valueItems) : undefined;
    if (hasKeys(value) && keys && keys.size > 0) {
      // Without a provider the keys just wait. The effect below calls `syncItems` again once there
      // is one.
      if (provider) void fetchItems(value, keys, provider, syncId);
      return;
    }
    // A request that was just outdated no longer resets this itself.
    setIsLoading(false);
    if (hasKeys(value)) setValueItems(collectItems(value, valueItems));
    else if (hasItems(valueItems)) setValueItems(null);
  };

  const syncValue = () => {
    if (hasItems(valueItems)) {
      const keys = keysOf(valueItems, value);
      // Ends the cycle: after fetched rows were stored, the next render gets here, and nothing is
      // set if `keysOf` returns the current value.
      if (keys !== value) setValue(keys);
    } else if (hasKeys(value)) {
      setValue(null);
    }
  };

  // Has no dependencies, so it runs after every render and also notices what the setters above
  // changed.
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
    const hasNewProvider = before.provider !== provider && provider !== null;
    if (hasNewValue && hasNewItems && value === null) syncValue();
    else if (hasNewValue) syncItems(hasNewProvider);
    else if (hasNewItems) syncValue();
    else if (hasNewProvider && hasKeys(value)) syncItems(hasNewProvider);
  });

  useLayoutEffect(
    () => () => {
      // After unmounting, late answers neither set state nor log errors.
      latest.current = undefined;
    },
    [],
  );
}
