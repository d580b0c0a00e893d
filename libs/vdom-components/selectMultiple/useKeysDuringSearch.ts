import { useEffect, useRef, useState } from 'preact/hooks';
import type { ListData } from '../collection/listView/listData.ts';
import type { useOpenList } from './useOpenList.ts';

interface Options {
  readonly list: Pick<ReturnType<typeof useOpenList>, 'searchText' | 'search' | 'hide' | 'close'>;
  readonly data: ListData | null | undefined;
  readonly isSearching: boolean | undefined;
  readonly isOpen: boolean;
  readonly hasFocus: boolean;
  /** Chooses the row that matches the search text, or the first one if the user has moved there. */
  readonly chooseMatch: (hasMoved: boolean) => boolean;
  readonly focusRows: () => void;
}

/** What the user has pressed before the rows for a text have arrived. */
interface PressedKeys {
  readonly text: string;
  readonly hasMoved?: boolean;
  readonly hasConfirmed?: boolean;
}

const none: PressedKeys = { text: '' };

/**
 * Handles keys that users press before the rows for their text have arrived: they apply as soon as the rows are there.
 * After Enter, users can already type the next text.
 */
export function useKeysDuringSearch(options: Options) {
  const { list, data, isSearching, isOpen, hasFocus, chooseMatch, focusRows } = options;
  const { searchText } = list;
  const keys = useRef(none);
  const [nextText, setNextText] = useState('');
  /** Keys pressed after the next text. */
  const nextKeys = useRef(none);

  const press = (key: Omit<PressedKeys, 'text'>) => {
    const text = nextText || searchText;
    const pressed = nextText ? nextKeys : keys;
    pressed.current = { ...(pressed.current.text === text && pressed.current), ...key, text };
  };
  const current = () => (searchText !== '' && keys.current.text === searchText ? keys.current : none);

  useEffect(() => {
    if (isSearching) return;
    const { hasMoved = false, hasConfirmed } = current();
    keys.current = none;
    if (!hasConfirmed) {
      if (hasMoved && hasFocus) focusRows();
      return;
    }
    chooseMatch(hasMoved);
    setNextText('');
    if (nextText && (isOpen || nextKeys.current.text === nextText)) {
      if (nextKeys.current.text === nextText) keys.current = nextKeys.current;
      list.search(nextText);
      if (!isOpen) list.hide();
    } else if (!isOpen) list.close();
  }, [isSearching, data]);

  return {
    /** Text in the field. */
    text: searchText + nextText,
    hasConfirmed: () => current().hasConfirmed === true,
    type(text: string) {
      const isNext = isSearching && current().hasConfirmed && text.startsWith(searchText);
      setNextText(isNext ? text.slice(searchText.length) : '');
      if (!isNext) list.search(text);
    },
    /** Moves the focus to the rows. */
    moveToRows() {
      if (isSearching && searchText) press({ hasMoved: true });
      else focusRows();
    },
    /** Returns false if there is no row to choose, or several. */
    confirm() {
      if (!isSearching) return chooseMatch(false);
      if (searchText) press({ hasConfirmed: true });
      return searchText !== '';
    },
  };
}
