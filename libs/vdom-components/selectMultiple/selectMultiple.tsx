/*
 * Renders a field for several values together with its dropdown, while `useSelectMultiple`
 * supplies the state, the refs and the actions. The field is either a text box that can't be
 * edited or a combobox input with a count chip and an arrow. Typing goes through
 * `keysDuringSearch`, and the dropdown shows `data` or, while the chip is switched on, the
 * selected rows. Depending on `labelEdge`, the label is placed inside the field, around it, or
 * just in an ARIA attribute.
 */
import type { ComponentChildren, Ref } from 'preact';
import type { ListData } from '../collection/listView/listData.ts';
import { useTranslationBundle, useUser } from '../hooks/environment.ts';
import { useFormContext } from '../hooks/formContext.ts';
import { useId } from '../hooks/useId.ts';
import { useLoadingIndicatorTimer } from '../hooks/useTimer.ts';
import { FieldNotes } from '../messages/fieldNotes.tsx';
import { mostSevere } from '../messages/severity.ts';
import { componentTextsId } from '../translationBundle/index.ts';
import { classNames } from '../utils/classNames.ts';
import { Label } from '../visuals/label.tsx';
import { LabelValueLayout } from '../visuals/labelValueLayout.tsx';
import { isFetched, joinTexts, textOf } from './itemContext.ts';
import { SelectMultipleArrowIcon } from './selectMultipleArrowIcon.tsx';
import { SelectMultipleCountChip } from './selectMultipleCountChip.tsx';
import { SelectMultipleDropdown } from './selectMultipleDropdown.tsx';
import { SelectMultipleDropdownList } from './selectMultipleDropdownList.tsx';
import { type SelectMultipleProps, useSelectMultiple } from './useSelectMultiple.ts';
import '../fieldFrame/index.ts';
import './selectMultiple.css';

/** Announces the number of matches to users of screen readers. */
function MatchCount({ data }: { readonly data: ListData | null | undefined }) {
  // The element is rendered even without data, because screen readers announce changes reliably
  // only in a live region that already exists.
  return (
    <span class="kx-select-multiple-matches" role="status">
      {data && <MatchText {...data} />}
    </span>
  );
}

/**
 * With 'atLeast', the number is a lower bound, so this case comes before those for exactly 0 and
 * 1. Otherwise, a list with 1 known row and more to come would be announced as a single match.
 */
function MatchText({ totalSize, sizePrecision }: ListData) {
  const texts = useTranslationBundle(componentTextsId);
  const size = { TOTAL_SIZE: String(totalSize) };
  if (sizePrecision === 'atLeast') return <>{texts.select_sizeOrMoreMatchesFound(size)}</>;
  if (totalSize === 0) return <>{texts.select_noMatchesFound()}</>;
  return <>{totalSize === 1 ? texts.select_oneMatchFound() : texts.select_sizeMatchesFound(size)}</>;
}

/**
 * Apart from `isDisabled`, these props are passed on to the element as they are, including the
 * children.
 */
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
  // Tab skips the text if the field is disabled. If it's merely read-only, keyboard users can
  // still reach it. The attributes after the spread win over props of the same name.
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

/** Field for several values, which the user chooses from a list. Typing filters the list. */
export function SelectMultiple(props: SelectMultipleProps) {
  const { data, itemText, label, isDisabled = false, messages = [], placeholder = '' } = props;
  const texts = useTranslationBundle(componentTextsId);
  const { locale } = useUser();
  const form = useFormContext();
  const ownId = useId();
  // An empty id is replaced too. The ids of the label, input, notes, list and dropdown are derived
  // from this one, so it has to be unique on the page.
  const id = props.id || ownId;
  const labelEdge = props.labelEdge ?? form.labelEdge;

  // Determines just the loading class. The filter for `chosenText` reads `props.isLoading`
  // directly, so it doesn't depend on the timer.
  const isLoading = useLoadingIndicatorTimer(props.isLoading ?? false);
  // While `list.selectedRows` is set, it replaces `data` in the dropdown. `onLoadRange` is then
  // left out, as these rows are complete, and a failure of the search isn't shown.
  const { refs, items, keys, list, isOpen, isFixed, inputMode, keysDuringSearch, actions, ...state } =
    useSelectMultiple(props);

  // With "Dairy" fetched and a second item still loading, the field shows "Dairy". Once loading
  // has ended, an item that still has no data appears with its key.
  const chosenText = joinTexts(
    // The keys of rows that are still loading would only flicker.
    items.filter((item) => isFetched(item) || !props.isLoading).map((item) => textOf(item, itemText)),
    locale,
  );
  // The list counts as well as the focus, because the focus can move from the input to the rows.
  // During a search, the input contains the typed text, and the chosen values serve as its
  // placeholder.
  const isSearching = state.hasFocus || isOpen;
  const isInvalid = mostSevere(messages) === 'error';
  // The field counts as empty only if nothing is displayed in it, neither values nor a placeholder
  // nor a search text. The search text is checked separately from `isOpen`, since hiding the list
  // doesn't clear it.
  const classes = [
    'kx-select-multiple',
    items.length === 0 && !placeholder && !isOpen && !list.searchText && 'kx-has-no-value',
    isOpen && 'kx-select-multiple-open',
    isFixed && 'kx-select-multiple-fixed',
    isInvalid && !isFixed && 'kx-invalid',
    isLoading && 'kx-loading',
  ];
  const labelId = `${id}|label`;
  // Names the fixed text, which is a `div`: the `for` of a label works only for form controls such
  // as the input.
  const naming = labelEdge === 'none' ? { 'aria-label': label } : { 'aria-labelledby': labelId };
  // `aria-describedby` expects ids separated by spaces, which is also the form of a class list.
  const description = classNames([`${id}|notes`, props.describedBy]);
  // Isolates the writing direction of the label, so that a right-to-left label doesn't reorder the
  // text around it.
  const labelText = <bdi>{label}</bdi>;
  // `onClickCapture` runs on the way down, before the handlers of the chip and the arrow, so
  // `ignoreIfDisabled` also receives their clicks. On the way up, the end area stops clicks, or a
  // click on the arrow would both toggle the list and open it by `openByPress`.
  const control = (
    <div ref={refs.root} class={classNames(classes)} style={{ textAlign: props.textAlign ?? form.textAlign }}>
      <div
        ref={refs.field}
        class="kx-text-field-container"
        {...{ onClick: isFixed ? undefined : actions.openByPress, onClickCapture: state.ignoreIfDisabled }}
      >
        <div class="kx-text-field-middle">
          {labelEdge === 'inside' && (
            <label id={labelId} class="kx-label" for={`${id}|input`}>
              {labelText}
            </label>
          )}
          {isFixed ? (
            <FixedText ref={refs.fixedText} isDisabled={isDisabled} {...naming} aria-describedby={description}>
              {chosenText}
            </FixedText>
          ) : (
            <input
              ref={refs.input}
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
              onFocus={() => state.setHasFocus(true)}
              onBlur={() => {
                // The input returns to the chosen values only if the list is closed too.
                state.setHasFocus(false);
                actions.allowKeyboard();
              }}
              onPointerDown={actions.allowKeyboard}
              onInput={({ currentTarget }) => {
                // Shows the matches from the first row on.
                refs.rows.current?.scrollToStart();
                // Passes the whole text, not just the new letter. If "ab" was confirmed with Enter
                // and its rows are still loading, "abc" keeps the search for "ab" and queues "c"
                // as the next text.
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
                  // Without this, the press would move the focus away from the input. The next
                  // call covers the case that the focus was elsewhere before.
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
        anchorRef={refs.field}
        dropdownRef={refs.dropdown}
        id={`${id}|dropdown`}
        startRoom={state.startRoom}
        onAutoDismiss={actions.dismiss}
      >
        <div
          class="kx-select-multiple-choices"
          {...{ onKeyDown: actions.handleKeyInList, onMouseDown: (event: MouseEvent) => event.preventDefault() }}
        >
          {(data || list.selectedRows || !props.failure) && (
            <SelectMultipleDropdownList
              ref={refs.rows}
              id={`${id}|list`}
              accessibleSummary={label}
              data={list.selectedRows ?? data}
              itemText={itemText}
              searchText={list.searchText}
              selectedKeys={keys}
              onSelectionChange={state.select}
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
  // In these two cases `control` already carries its label. Any other edge needs the layout that
  // places a label beside or above it.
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
