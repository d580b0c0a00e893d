import type { ComponentChildren, Ref } from 'preact';
import { useCallback, useEffect, useImperativeHandle, useLayoutEffect, useRef, useState } from 'preact/hooks';
import type { SelectedKeys } from '../collection/keys.ts';
import type { ListData, RangeRequest } from '../collection/listView/listData.ts';
import type { ListViewHandle } from '../collection/listView/listView.tsx';
import type { ChangeNotice } from '../collection/useSelection.ts';
import type { FormSettings } from '../hooks/formContext.ts';
import { useFormReset } from '../hooks/useFormReset.ts';
import { useLatest } from '../hooks/useLatest.ts';
import type { ElementRef } from '../hooks/useOutsideClick.ts';
import type { FieldNotesProps } from '../messages/fieldNotes.tsx';
import { inputModes, type VirtualKeyboard } from '../textField/virtualKeyboard.ts';
import { onFieldsetDisabled } from '../utils/onFieldsetDisabled.ts';
import { getFieldActions } from './fieldActions.ts';
import { findMatch } from './findMatch.ts';
import type { ItemContext, ItemText } from './itemContext.ts';
import { useChosenItems } from './useChosenItems.ts';
import { useKeysDuringSearch } from './useKeysDuringSearch.ts';
import { useOpenList } from './useOpenList.ts';

/** Calls `leave` when the focus moves to another element, for example with the "next field" key of a phone. */
function useOutsideFocus(isWatching: boolean, insides: readonly ElementRef[], leave: () => void): void {
  const latest = useLatest({ insides, leave });
  useEffect(() => {
    if (!isWatching) return;
    const handleFocus = ({ target }: FocusEvent) => {
      const { insides, leave } = latest.current;
      if (target instanceof Node && !insides.some(({ current }) => current?.contains(target))) leave();
    };
    document.addEventListener('focusin', handleFocus);
    return () => document.removeEventListener('focusin', handleFocus);
  }, [isWatching, latest]);
}

export interface SelectMultipleHandle {
  focus(): void;
  blur(): void;
}

export interface SelectMultipleProps extends FieldNotesProps {
  readonly ref?: Ref<SelectMultipleHandle> | undefined;
  readonly id?: string | undefined;
  /** The rows to choose from, as far as they were requested. */
  readonly data?: ListData | null | undefined;
  /** Shown below the loaded rows if others couldn't be loaded. */
  readonly failure?: ComponentChildren;
  readonly isDisabled?: boolean | undefined;
  /** True while the selected items are loading. */
  readonly isLoading?: boolean | undefined;
  readonly isReadonly?: boolean | undefined;
  readonly isRequired?: boolean | undefined;
  /** True while `data` contains the rows of an earlier search. */
  readonly isSearching?: boolean | undefined;
  readonly itemText?: ItemText | null | undefined;
  readonly label?: string | undefined;
  readonly labelEdge?: FormSettings['labelEdge'] | undefined;
  readonly labelStartWidth?: string | undefined;
  /** Ids of elements that describe the field. */
  readonly describedBy?: string | undefined;
  readonly placeholder?: string | undefined;
  readonly textAlign?: FormSettings['textAlign'] | undefined;
  readonly valueItems?: readonly ItemContext[] | null | undefined;
  readonly virtualKeyboard?: VirtualKeyboard | undefined;
  /** Called with the selected keys in display order. */
  readonly onCommit?: ((change: { readonly value: ReadonlySet<unknown> }) => void) | undefined;
  readonly onFilter?: ((search: { readonly searchText: string }) => void) | undefined;
  readonly onLoadRange?: ((request: RangeRequest) => void) | undefined;
  /** Called after the list has opened. */
  readonly onOpen?: (() => void) | undefined;
}

/** Follows what the user does in the field and its list. `SelectMultiple` draws both. */
export function useSelectMultiple(props: SelectMultipleProps) {
  const { data, itemText } = props;
  const root = useRef<HTMLDivElement>(null);
  const field = useRef<HTMLDivElement>(null);
  const fixedText = useRef<HTMLDivElement>(null);
  const input = useRef<HTMLInputElement>(null);
  const dropdown = useRef<HTMLDivElement>(null);
  const rows = useRef<ListViewHandle>(null);
  const { items, keys, choose } = useChosenItems(props.valueItems, data, props.onCommit);
  const list = useOpenList({ field, items, onFilter: props.onFilter });
  useFormReset(input, list.close);
  const [hasFocus, setHasFocus] = useState(false);
  const isFixed = props.isDisabled === true || props.isReadonly === true;
  const startRoom = isFixed ? undefined : list.startRoom;
  const isOpen = startRoom !== undefined;
  const latestOnOpen = useLatest(props.onOpen);
  useEffect(() => {
    if (isOpen) latestOnOpen.current?.();
  }, [isOpen, latestOnOpen]);
  const latestClose = useLatest(list.close);
  useEffect(() => {
    if (isOpen && field.current) return onFieldsetDisabled(field.current, () => latestClose.current());
  }, [isOpen, latestClose]);

  const inputMode = inputModes[props.virtualKeyboard ?? 'auto'];
  /** Search text of the last choice. The next letters begin a new search. */
  const finishedText = useRef('');
  const chooseNext = (value: ReadonlySet<unknown>) => {
    choose(value);
    finishedText.current = list.searchText;
    if (hasFocus) input.current?.select();
  };
  const keysDuringSearch = useKeysDuringSearch({
    list,
    data,
    isSearching: props.isSearching,
    isOpen,
    hasFocus,
    chooseMatch(steps) {
      const match = findMatch(data, list.searchText, itemText, steps);
      if (match) chooseNext(new Set([...keys, match.key]));
      return match !== undefined;
    },
    focusRows(steps) {
      rows.current?.focus();
      for (let step = 1; step < steps; step++)
        document.activeElement?.dispatchEvent(
          new KeyboardEvent('keydown', { key: 'ArrowDown', bubbles: true, cancelable: true }),
        );
    },
  });
  const leave = () => {
    if (props.isSearching && keysDuringSearch.hasConfirmed()) list.hide();
    else list.close();
  };
  useOutsideFocus(isOpen, [root, dropdown], leave);
  const actions = getFieldActions({
    input,
    dropdown,
    moveToRows: keysDuringSearch.moveToRows,
    list: { ...list, isOpen, leave },
    chooseMatch: keysDuringSearch.confirm,
    isSearchOver: () => finishedText.current === list.searchText,
    inputMode,
  });
  const isListEmpty = data?.totalSize === 0;
  /** Read before the list is hidden, because browsers then remove the focus from it. */
  const isFocusInList = dropdown.current?.contains(document.activeElement) ?? false;
  useLayoutEffect(() => {
    if (isListEmpty && isFocusInList) actions.focusWithoutKeyboard();
    // Must run only when the rows disappear.
  }, [isListEmpty]);
  /** Read before the input and the fixed text replace each other, because browsers then remove the focus. */
  const isFocusInside = isFocusInList || (field.current?.contains(document.activeElement) ?? false);
  useLayoutEffect(() => {
    if (isFocusInside) (input.current ?? fixedText.current)?.focus({ preventScroll: true });
    if (!isFixed) return;
    setHasFocus(false);
    list.close();
    // Must run only when the field is locked or unlocked, not whenever the list changes.
  }, [isFixed]);
  /** A fieldset disables only the input. */
  const ignoreIfDisabled = (event: MouseEvent) => {
    if (input.current?.matches(':disabled')) event.stopPropagation();
  };
  const latestChoose = useLatest(chooseNext);
  // Has to stay the same function, or each keystroke would render all rows again.
  const select = useCallback(
    ({ value }: ChangeNotice<SelectedKeys>) => {
      if (!value.all) latestChoose.current(value.keys);
    },
    [latestChoose],
  );

  useImperativeHandle(
    props.ref ?? null,
    () => ({
      focus: () => (input.current ?? fixedText.current)?.focus(),
      blur: () => (input.current ?? fixedText.current)?.blur(),
    }),
    [],
  );

  return {
    refs: { root, field, fixedText, input, dropdown, rows },
    items,
    keys,
    select,
    list,
    startRoom,
    isOpen,
    isFixed,
    hasFocus,
    setHasFocus,
    inputMode,
    keysDuringSearch,
    actions,
    ignoreIfDisabled,
  };
}
