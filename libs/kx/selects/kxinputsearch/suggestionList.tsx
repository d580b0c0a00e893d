/*
 * Draws the suggestions as a listbox whose rows are options. The list pairs each item with its
 * text by index, marks the row at the focused index, and hands the remaining props unchanged to
 * every row. A row shows the template's output if there is one, and otherwise its text with the
 * matches marked. Clicks go back to the caller with the row's index.
 */
import type { ComponentChildren } from 'preact';
import { useEffect, useRef } from 'preact/hooks';
import { splitByMatch } from 'vdom-components/utils';
import type { Item } from '../../providers/contract.ts';
import type { InputSearchProps } from './searchOptions.ts';

type Template = InputSearchProps['suggestionItemTemplate'];

interface ItemProps {
  readonly labelId: string;
  readonly focus: boolean;
  readonly index: number;
  readonly formattedText: string;
  readonly searchText: string;
  readonly suggestionItemContext: Item;
  readonly suggestionItemTemplate: Template;
  readonly onKxSuggestionAction: (index: number, event: Event) => void;
}

export function InputSearchSuggestionItem({
  labelId,
  focus,
  index,
  formattedText,
  searchText,
  suggestionItemContext: { data, metadata },
  suggestionItemTemplate: template,
  onKxSuggestionAction,
}: ItemProps) {
  const row = useRef<HTMLDivElement>(null);
  // Focus is only a class and an ARIA state here, so the browser doesn't scroll to the row by
  // itself. With 'nearest', a row that is already fully visible doesn't move.
  useEffect(() => {
    if (focus) row.current?.scrollIntoView({ block: 'nearest', behavior: 'instant' });
  }, [focus]);
  return (
    <div
      ref={row}
      id={labelId}
      role="option"
      tabIndex={-1}
      aria-selected={focus}
      class={`kx-listbox-result kx-listbox-result-selectable${focus ? ' kx-focus' : ''}`}
      // The field handles the arrow keys and Enter.
      {...{ onClick: (event: Event) => onKxSuggestionAction(index, event) }}
    >
      <div class="kx-listbox-result-label">
        {template
          ? template({ data, key: metadata.key, metadata, index, searchText })
          : highlight(formattedText, searchText)}
      </div>
    </div>
  );
}

function highlight(text: string, searchText: string): ComponentChildren {
  // Parts at odd indexes are marked, so unmatched text has to come first, even if it is empty:
  // 'ma' in 'Mallow' needs '', 'Ma', 'llow'.
  const parts = splitByMatch(text, searchText);
  return (
    <span class="kx-highlight-text">
      {parts.map((part, index) => (index % 2 === 1 ? <mark key={index}>{part}</mark> : part))}
    </span>
  );
}

interface ListProps {
  readonly id: string;
  readonly data: readonly Item[];
  /**
   * Runs parallel to data. A row without an entry gets an empty label.
   */
  readonly texts: readonly string[];
  /**
   * An index outside data, such as -1, focuses no row.
   */
  readonly focusIndex: number;
  readonly searchText: string;
  readonly getLabelId: (index: number) => string;
  readonly suggestionItemTemplate: Template;
  readonly onKxSuggestionAction: ItemProps['onKxSuggestionAction'];
}

export function InputSearchSuggestionList({ id, data, texts, focusIndex, getLabelId, ...others }: ListProps) {
  return (
    <div role="listbox" id={id} class="kx-listbox-results kx-inputsearch-results">
      {data.map((item, index) => (
        <InputSearchSuggestionItem
          key={item.metadata.key}
          labelId={getLabelId(index)}
          focus={index === focusIndex}
          index={index}
          formattedText={texts[index] ?? ''}
          suggestionItemContext={item}
          {...others}
        />
      ))}
    </div>
  );
}
