import { useLayoutEffect, useRef, useState } from 'preact/hooks';
import type { ListData } from '../collection/listView/listData.ts';
import type { useOpenList } from './useOpenList.ts';

interface Options {
  readonly list: Pick<ReturnType<typeof useOpenList>, 'searchText' | 'search' | 'hide' | 'close'>;
  readonly data: ListData | null | undefined;
  readonly isSearching: boolean | undefined;
  readonly isOpen: boolean;
  readonly hasFocus: boolean;
  /**
   * Chooses the row that matches the search text or, if the user has pressed arrow keys, the one to which they lead:
   * `steps` is 1 for the first row. Returns false if there is none, or several.
   */
  readonly chooseMatch: (steps: number) => boolean;
  /** Moves the focus to the rows, and on to the one to which the arrow keys lead. */
  readonly focusRows: (steps: number) => void;
}

/** A text, and what the user has pressed before its rows have arrived. */
interface TypedText {
  readonly text: string;
  /** Number of arrow keys. */
  readonly steps: number;
  readonly isConfirmed: boolean;
}

const none: TypedText = { text: '', steps: 0, isConfirmed: false };

/**
 * Handles keys that users press before the rows for their text have arrived: they apply as soon as the rows are there.
 * After Enter, users can already type the next text.
 */
export function useKeysDuringSearch(options: Options) {
  const { list, data, isSearching, isOpen, hasFocus, chooseMatch, focusRows } = options;
  const { searchText } = list;
  /** Only applies as long as the search text is still the same. */
  const typed = useRef(none);
  /** Texts that the user has typed after confirming the one before. */
  const [nextTexts, setNextTexts] = useState<readonly TypedText[]>([]);

  /** False after the search text has changed, while `data` still contains the rows for the text before. */
  const hasBegun = useRef(true);
  if (isSearching) hasBegun.current = true;

  const current = () => (searchText !== '' && typed.current.text === searchText ? typed.current : none);
  const change = (update: (text: TypedText) => TypedText) => {
    const last = nextTexts.at(-1);
    if (last) setNextTexts([...nextTexts.slice(0, -1), update(last)]);
    else typed.current = update({ ...current(), text: searchText });
  };
  const join = (texts: readonly TypedText[]) => searchText + texts.map(({ text }) => text).join('');

  // Runs before the user can type another letter.
  useLayoutEffect(() => {
    if (isSearching || !hasBegun.current) return;
    const { steps, isConfirmed } = current();
    typed.current = none;
    if (!isConfirmed) {
      if (steps > 0 && hasFocus) focusRows(steps);
      return;
    }
    chooseMatch(steps);
    const [next, ...others] = nextTexts;
    if (next && (isOpen || next.isConfirmed)) {
      typed.current = next;
      setNextTexts(others);
      hasBegun.current = false;
      list.search(next.text);
      if (!isOpen) list.hide();
    } else {
      setNextTexts([]);
      if (!isOpen) list.close();
    }
  }, [isSearching, data]);

  return {
    /** Text in the field. */
    text: join(nextTexts),
    hasConfirmed: () => current().isConfirmed,
    type(text: string) {
      const confirmed = nextTexts.filter(({ isConfirmed }) => isConfirmed);
      const start = join(confirmed);
      const isNext = isSearching && current().isConfirmed && text.startsWith(start);
      const rest = text.slice(start.length);
      setNextTexts(isNext ? [...confirmed, ...(rest ? [{ ...none, text: rest }] : [])] : []);
      if (!isNext) list.search(text);
    },
    /** Moves the focus to the rows. */
    moveToRows(step: 1 | -1) {
      if (isSearching && searchText) change((text) => ({ ...text, steps: Math.max(1, text.steps + step) }));
      else focusRows(1);
    },
    /** Returns false if there is no row to choose, or several. */
    confirm() {
      if (!isSearching) return chooseMatch(0);
      if (searchText) change((text) => ({ ...text, isConfirmed: true }));
      return searchText !== '';
    },
  };
}
