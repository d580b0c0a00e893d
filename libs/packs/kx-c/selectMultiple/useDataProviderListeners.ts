/*
 * Translates the provider's events into changes of the selection. The handlers read the options
 * through `latest` when an event arrives, so the listeners are only registered anew when the
 * provider changes. A mutation passes through the `MoveJoiner` to `applyMutation`, whose result
 * decides which keys are deselected and which rows are requested again.
 */
import { type DataProvider, MoveJoiner } from 'kxs/kxdataprovider';
import { useLayoutEffect } from 'preact/hooks';
import { useLatest } from 'vdom-components/hooks';
import { Logger } from 'vdom-components/utils';
import { applyMutation, hasKeys, type Keys, type Selection } from './selectedItems.ts';

interface ListenerOptions extends Selection {
  readonly provider: DataProvider | null;
  readonly setValue: (value: Keys | null) => void;
  /** Fetches the rows that are missing in `selection`, if `expected` is still the selection of the field. */
  readonly fetchMissingItems: (selection: Selection, expected: Selection) => void;
}

/** Updates a selection when the provider's rows change: removed rows are deselected, changed ones are fetched again. */
export function useDataProviderListeners(options: ListenerOptions): void {
  const { provider } = options;
  const latest = useLatest(options);
  useLayoutEffect(() => {
    if (!provider) return;
    const refresh = () => {
      const { value, valueItems, fetchMissingItems } = latest.current;
      // The copy of the set counts as a new value where selections are compared by identity, which
      // starts the synchronization. Without items, all rows count as missing.
      if (hasKeys(value)) fetchMissingItems({ value: new Set(value), valueItems: null }, { value, valueItems });
    };
    const moves = new MoveJoiner((detail) => {
      const { value, valueItems, setValue, fetchMissingItems } = latest.current;
      const change = applyMutation({ value, valueItems }, detail);
      if (!change) return;
      for (const key of change.removed)
        Logger.warn(`SelectMultiple: selected value removed from data provider: ${key}`);
      // Keeps the identity of `value` if nothing was removed, so that `setValue` isn't called
      // needlessly.
      const remaining = change.removed.length > 0 ? change.value : value;
      if (remaining !== value) setValue(remaining);
      if (remaining && change.unchanged !== undefined) {
        fetchMissingItems(
          { value: new Set(remaining), valueItems: change.unchanged },
          { value: remaining, valueItems },
        );
      }
    });
    provider.addEventListener('refresh', refresh);
    provider.addEventListener('mutate', moves.handleEvent);
    return () => {
      provider.removeEventListener('refresh', refresh);
      provider.removeEventListener('mutate', moves.handleEvent);
      moves.drop();
    };
  }, [provider, latest]);
}
