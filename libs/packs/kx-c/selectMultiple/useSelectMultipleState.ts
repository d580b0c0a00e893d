import { type DataProvider, type FilterCriterion, FilterFactory } from 'kxs/kxdataprovider';
import { useMemo, useRef, useState } from 'preact/hooks';
import { useCell } from '../editableValue/useCell.ts';
import { useEditableValue } from '../editableValue/useEditableValue.ts';
import { useReaction } from '../editableValue/useReaction.ts';
import type { FormFieldProps } from '../formField/defineFormField.tsx';
import { toFieldMessages } from '../formField/fieldMessages.ts';
import type { ListRange, RowRange } from '../listData/listReader.ts';
import { useListData, withCache } from '../listData/useListData.ts';
import type { selectMultiple } from './properties.ts';
import { contextsOf, type Items, type Keys, type Selection } from './selectedItems.ts';
import { useDataProviderListeners } from './useDataProviderListeners.ts';
import { useSyncValueAndValueItems } from './useSyncValueAndValueItems.ts';

type Props = FormFieldProps<typeof selectMultiple>;

/** Keeps what is selected, and the rows to choose from as far as the list asks for them. */
export function useSelectMultipleState(props: Props) {
  const { data, required, addBusyState } = props;
  const provider = useMemo(() => (data ? withCache(data) : null), [data]);
  const list = useFilteredList(provider);
  const [isLoading, setIsLoading] = useState(false);
  const items = useCell<Items | null>(props.valueItems ?? null, props.onValueItemsChanged);
  useReaction(props.valueItems, () => {
    if (props.valueItems !== undefined) items.value = props.valueItems;
  });
  const { value: valueItems } = items;
  /** The items that the field does not show, since the user took them away where something is required. */
  const [refused, setRefused] = useState<{ readonly items: Items | null }>();
  const isRefused = refused?.items === valueItems;

  const { value, setValue, methods, textFieldProps, onCommitValue } = useEditableValue<Keys>({
    ...props,
    wrapValueState: (state) => ({
      ...state,
      // What the user sees has to be valid. A value stays one where nothing shows since its rows could not be read.
      getValueForValidation: (valid) => (valid === 'invalidShown' && isRefused ? null : state.value),
      refreshDisplayValue: () => setRefused(undefined),
    }),
  });

  const shown = useMemo(() => (isRefused ? undefined : contextsOf(value, valueItems)), [isRefused, value, valueItems]);

  const selection = { value, valueItems };
  const [anew, setAnew] = useState<{ readonly selection: Selection; readonly of: Selection }>();
  const isAnew = anew?.of.value === value && anew.of.valueItems === valueItems;
  useSyncValueAndValueItems({
    ...(isAnew ? anew.selection : selection),
    provider,
    setValue,
    setValueItems: (next) => {
      items.value = next;
    },
    setIsLoading,
    addBusyState,
  });
  const syncAnew = (selection: Selection, of: Selection) => setAnew({ selection, of });
  useDataProviderListeners({ ...selection, provider, setValue, syncAnew });

  const messages = useMemo(() => toFieldMessages(textFieldProps.messages), [textFieldProps.messages]);

  const onCommit = async ({ value: keys }: { readonly value: Keys }) => {
    const result = await onCommitValue(keys.size > 0 ? keys : null);
    setRefused(result === 'INVALID' ? { items: items.value } : undefined);
  };
  return {
    methods,
    /** For the field of the library. */
    fieldProps: {
      ...list,
      isLoading,
      isRequiredShown: required === true && (value === null || (value instanceof Set && value.size === 0)),
      messages,
      onCommit,
      valueItems: shown,
    },
  };
}

/** The rows to choose from, of which nothing is read before somebody looks at them. */
function useFilteredList(provider: DataProvider | null) {
  const [filterCriterion, setFilterCriterion] = useState<FilterCriterion>();
  const [isInitialFetchDeferred, setIsDeferred] = useState(true);
  const [state, loadRange] = useListData(provider, { filterCriterion, isInitialFetchDeferred });
  /** Rows that are there stay when others can't be read. */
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
    onFilter,
    onLoadRange,
    retry: () => void loadRange(lastRange.current),
  };
}
