import type { ComponentChildren, Ref } from 'preact';
import { useCallback, useEffect, useImperativeHandle, useLayoutEffect, useRef, useState } from 'preact/hooks';
import type { SelectedKeys } from '../collection/keys.ts';
import type { ListData, RangeRequest } from '../collection/listView/listData.ts';
import type { ListViewHandle } from '../collection/listView/listView.tsx';
import type { ChangeNotice } from '../collection/useSelection.ts';
import { useTranslationBundle, useUser } from '../hooks/environment.ts';
import { type FormSettings, useFormContext } from '../hooks/formContext.ts';
import { useFormReset } from '../hooks/useFormReset.ts';
import { useId } from '../hooks/useId.ts';
import { useLatest } from '../hooks/useLatest.ts';
import type { ElementRef } from '../hooks/useOutsideClick.ts';
import { useLoadingIndicatorTimer } from '../hooks/useTimer.ts';
import { FieldNotes, type FieldNotesProps } from '../messages/fieldNotes.tsx';
import { mostSevere } from '../messages/severity.ts';
import { inputModes, type VirtualKeyboard } from '../textField/virtualKeyboard.ts';
import { componentTextsId } from '../translationBundle/index.ts';
import { classNames } from '../utils/classNames.ts';
import { onFieldsetDisabled } from '../utils/onFieldsetDisabled.ts';
import { Label } from '../visuals/label.tsx';
import { LabelValueLayout } from '../visuals/labelValueLayout.tsx';
import { getFieldActions } from './fieldActions.ts';
import { findMatch } from './findMatch.ts';
import { type ItemContext, type ItemText, isFetched, joinTexts, textOf } from './itemContext.ts';
import { SelectMultipleArrowIcon } from './selectMultipleArrowIcon.tsx';
import { SelectMultipleCountChip } from './selectMultipleCountChip.tsx';
import { SelectMultipleDropdown } from './selectMultipleDropdown.tsx';
import { SelectMultipleDropdownList } from './selectMultipleDropdownList.tsx';
import { useChosenItems } from './useChosenItems.ts';
import { useKeysDuringSearch } from './useKeysDuringSearch.ts';
import { useOpenList } from './useOpenList.ts';
import '../fieldFrame/index.ts';
import './selectMultiple.css';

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

/** Announces the number of matches to users of screen readers. */
function MatchCount({ data }: { readonly data: ListData | null | undefined }) {
  return (
    <span class="kx-select-multiple-matches" role="status">
      {data && <MatchText {...data} />}
    </span>
  );
}

function MatchText({ totalSize, sizePrecision }: ListData) {
  const texts = useTranslationBundle(componentTextsId);
  const size = { TOTAL_SIZE: String(totalSize) };
  if (sizePrecision === 'atLeast') return <>{texts.select_sizeOrMoreMatchesFound(size)}</>;
  if (totalSize === 0) return <>{texts.select_noMatchesFound()}</>;
  return <>{totalSize === 1 ? texts.select_oneMatchFound() : texts.select_sizeMatchesFound(size)}</>;
}

interface FixedTextProps {
  readonly ref: Ref<HTMLDivElement>;
  readonly isDisabled: boolean;
  readonly 'aria-label'?: string | undefined;
  readonly 'aria-labelledby'?: string | undefined;
  readonly 'aria-describedby'?: string | undefined;
  readonly children: ComponentChildren;
}

/** Shows the full value of a field that can't be edited. An input would cut it off. */
function FixedText({ isDisabled, ...props }: FixedTextProps) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: it wraps, and grows with its text
    <div
      {...props}
      class="kx-text-field-readonly"
      role="textbox"
      tabIndex={isDisabled ? -1 : 0}
      aria-readonly="true"
      aria-disabled={isDisabled}
    />
  );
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

/** Field for several values, which the user chooses from a list. Typing filters the list. */
export function SelectMultiple(props: SelectMultipleProps) {
  const { data, itemText, label, isDisabled = false, isReadonly = false, messages = [], placeholder = '' } = props;
  const texts = useTranslationBundle(componentTextsId);
  const { locale } = useUser();
  const form = useFormContext();
  const ownId = useId();
  const id = props.id || ownId;
  const labelEdge = props.labelEdge ?? form.labelEdge;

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
  const isLoading = useLoadingIndicatorTimer(props.isLoading ?? false);
  const isFixed = isDisabled || isReadonly;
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

  const chosenText = joinTexts(
    // The keys of rows that are still loading would only flicker.
    items.filter((item) => isFetched(item) || !props.isLoading).map((item) => textOf(item, itemText)),
    locale,
  );
  const isSearching = hasFocus || isOpen;
  const isInvalid = mostSevere(messages) === 'error';
  const classes = [
    'kx-select-multiple',
    items.length === 0 && !placeholder && !isOpen && !list.searchText && 'kx-has-no-value',
    isOpen && 'kx-select-multiple-open',
    isFixed && 'kx-select-multiple-fixed',
    isInvalid && !isFixed && 'kx-invalid',
    isLoading && 'kx-loading',
  ];
  const labelId = `${id}|label`;
  const naming = labelEdge === 'none' ? { 'aria-label': label } : { 'aria-labelledby': labelId };
  const description = classNames([`${id}|notes`, props.describedBy]);
  const labelText = <bdi>{label}</bdi>;
  const control = (
    <div ref={root} class={classNames(classes)} style={{ textAlign: props.textAlign ?? form.textAlign }}>
      <div
        ref={field}
        class="kx-text-field-container"
        {...{ onClick: isFixed ? undefined : actions.openByPress, onClickCapture: ignoreIfDisabled }}
      >
        <div class="kx-text-field-middle">
          {labelEdge === 'inside' && (
            <label id={labelId} class="kx-label" for={`${id}|input`}>
              {labelText}
            </label>
          )}
          {isFixed ? (
            <FixedText ref={fixedText} isDisabled={isDisabled} {...naming} aria-describedby={description}>
              {chosenText}
            </FixedText>
          ) : (
            <input
              ref={input}
              id={`${id}|input`}
              class="kx-text-field-input"
              type="text"
              role="combobox"
              value={isSearching ? keysDuringSearch.text : chosenText}
              placeholder={chosenText || placeholder}
              inputMode={inputMode}
              autocomplete="off"
              autocapitalize="off"
              spellcheck={false}
              enterKeyHint="search"
              aria-label={labelEdge === 'none' ? label : undefined}
              aria-autocomplete="list"
              aria-haspopup="listbox"
              aria-expanded={isOpen}
              aria-controls={isOpen ? `${id}|list` : undefined}
              aria-describedby={description}
              aria-required={props.isRequired}
              aria-invalid={isInvalid}
              onFocus={() => setHasFocus(true)}
              onBlur={() => {
                setHasFocus(false);
                actions.allowKeyboard();
              }}
              onPointerDown={actions.allowKeyboard}
              onInput={({ currentTarget }) => {
                // Shows the matches from the first row on.
                rows.current?.scrollToStart();
                keysDuringSearch.type(currentTarget.value);
              }}
              onKeyDown={actions.handleKey}
            />
          )}
        </div>
        {!isFixed && (
          <div class="kx-select-multiple-end" {...{ onClick: (event: MouseEvent) => event.stopPropagation() }}>
            {/* Users who have deselected all rows still need the chip to return to the full list. */}
            {(items.length > 0 || list.selectedRows) && (
              <SelectMultipleCountChip
                accessibleLabel={label}
                count={items.length}
                isSelected={list.selectedRows !== undefined}
                onToggle={({ value = false }) => list.showSelected(value)}
                onMouseDown={(event) => {
                  event.preventDefault();
                  actions.focusWithoutKeyboard();
                }}
              />
            )}
            <SelectMultipleArrowIcon onClick={actions.toggle} />
          </div>
        )}
      </div>
      <FieldNotes {...props} id={`${id}|notes`} />
      <MatchCount data={isOpen && list.searchText ? data : null} />
      <SelectMultipleDropdown
        anchorRef={field}
        dropdownRef={dropdown}
        id={`${id}|dropdown`}
        startRoom={startRoom}
        onAutoDismiss={actions.dismiss}
      >
        <div
          class="kx-select-multiple-choices"
          {...{ onKeyDown: actions.handleKeyInList, onMouseDown: (event: MouseEvent) => event.preventDefault() }}
        >
          {(data || list.selectedRows || !props.failure) && (
            <SelectMultipleDropdownList
              ref={rows}
              id={`${id}|list`}
              accessibleSummary={label}
              data={list.selectedRows ?? data}
              itemText={itemText}
              searchText={list.searchText}
              selectedKeys={keys}
              onSelectionChange={select}
              currentKey={list.currentKey}
              onCurrentKeyChange={({ value }) => list.setCurrentKey(value)}
              onLoadRange={list.selectedRows ? undefined : props.onLoadRange}
              noData={<div class="kx-select-multiple-empty">{texts.select_noMatchesFound()}</div>}
            />
          )}
          {!list.selectedRows && props.failure}
        </div>
      </SelectMultipleDropdown>
    </div>
  );
  if (labelEdge === 'inside' || labelEdge === 'none') return control;
  return (
    <LabelValueLayout
      label={
        <Label id={labelId} variant={labelEdge} forId={`${id}|input`}>
          {labelText}
        </Label>
      }
      labelEdge={labelEdge}
      labelStartWidth={props.labelStartWidth ?? form.labelStartWidth}
    >
      {control}
    </LabelValueLayout>
  );
}
