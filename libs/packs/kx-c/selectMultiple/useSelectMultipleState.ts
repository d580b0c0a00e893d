import { type DataProvider, type FilterCriterion, FilterFactory } from 'kxs/kxdataprovider';
import { useMemo, useRef, useState } from 'preact/hooks';
import { useCell } from '../editableValue/useCell.ts';
import { useChangeEffect } from '../editableValue/useChangeEffect.ts';
import { useEditableValue } from '../editableValue/useEditableValue.ts';
import type { FormFieldProps } from '../formField/defineFormField.tsx';
import { toFieldMessages } from '../formField/fieldMessages.ts';
import type { ListRange, RowRange } from '../listData/listReader.ts';
import { useListData, withCache } from '../listData/useListData.ts';
import type { selectMultiple } from './properties.ts';
import { contextsOf, type Items, type Keys, type Selection } from './selectedItems.ts';
import { useDataProviderListeners } from './useDataProviderListeners.ts';
import { useSyncValueAndValueItems } from './useSyncValueAndValueItems.ts';

type Props = FormFieldProps<typeof selectMultiple>;

/** Manages the selection, and loads the rows to choose from as the list requests them. */
export function useSelectMultipleState(props: Props) {
  const { data, required, addBusyState } = props;
  const provider = useMemo(() => (data ? withCache(data) : null), [data]);
  const list = useFilteredList(provider);
  const [isLoading, setIsLoading] = useState(false);
  const items = useCell<Items | null>(props.valueItems ?? null, props.onValueItemsChanged);
  useChangeEffect(props.valueItems, () => {
    if (props.valueItems !== undefined) items.value = props.valueItems;
  });
  const { value: valueItems } = items;
  /** The items that the field hides because the user deselected all of them, although a value is required. */
  const [refused, setRefused] = useState<{ readonly items: Items | null }>();
  const isRefused = refused?.items === valueItems;

  const { value, setValue, methods, textFieldProps, onCommitValue } = useEditableValue<Keys>({
    ...props,
    wrapValueState: (state) => ({
      ...state,
      // After an empty selection was refused, validates that selection instead of the old value. Otherwise, validates
      // the value even if its rows couldn't be fetched.
      getValueForValidation: (valid) => (valid === 'invalidShown' && isRefused ? null : state.value),
      refreshDisplayValue: () => setRefused(undefined),
    }),
  });

  const shownItems = useMemo(
    () => (isRefused ? undefined : contextsOf(value, valueItems)),
    [isRefused, value, valueItems],
  );

  const selection = { value, valueItems };
  /**
   * Selection whose missing rows have to be fetched again. Used instead of the selection `of`, until the field's
   * selection changes.
   */
  const [refetched, setRefetched] = useState<{ readonly selection: Selection; readonly of: Selection }>();
  const isRefetching = refetched?.of.value === value && refetched.of.valueItems === valueItems;
  useSyncValueAndValueItems({
    ...(isRefetching ? refetched.selection : selection),
    provider,
    setValue,
    setValueItems: (next) => {
      items.value = next;
    },
    setIsLoading,
    addBusyState,
  });
  const fetchMissingItems = (selection: Selection, of: Selection) => setRefetched({ selection, of });
  useDataProviderListeners({ ...selection, provider, setValue, fetchMissingItems });

  const messages = useMemo(() => toFieldMessages(textFieldProps.messages), [textFieldProps.messages]);

  const onCommit = async ({ value: keys }: { readonly value: Keys }) => {
    const result = await onCommitValue(keys.size > 0 ? keys : null);
    setRefused(result === 'INVALID' ? { items: items.value } : undefined);
  };
  return {
    methods,
    /** To pass to the field of `vdom-components`. */
    fieldProps: {
      ...list,
      isLoading,
      isRequiredShown: required === true && (value === null || (value instanceof Set && value.size === 0)),
      messages,
      onCommit,
      valueItems: shownItems,
    },
  };
}

/** Loads the rows to choose from, but none before the list requests them. */
function useFilteredList(provider: DataProvider | null) {
  const [filterCriterion, setFilterCriterion] = useState<FilterCriterion>();
  const [isInitialFetchDeferred, setIsDeferred] = useState(true);
  const [state, loadRange] = useListData(provider, { filterCriterion, isInitialFetchDeferred });
  /** The loaded rows, which stay visible when others can't be fetched. */
  const lastData = useRef<ListRange | null>(null);
  if (state.status !== 'error') lastData.current = state.data;
  const lastRange = useRef<RowRange>({ offset: 0, count: 25 });
  const onLoadRange = (range: RowRange) => {
    lastRange.current = range;
    void loadRange(range);
  };
  const onFilter = ({ searchText: text }: { readonly searchText: string }) => {
    setFilterCriterion(text ? FilterFactory.getFilter({ filterDef: { text } }) : undefined);
    setIsDeferred(false);
  };
  return {
    data: lastData.current,
    hasFailed: state.status === 'error',
    isSearching: state.status === 'loading',
    onFilter,
    onLoadRange,
    retry: () => void loadRange(lastRange.current),
  };
}
