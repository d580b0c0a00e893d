import type { RefObject } from 'preact';
import { useState } from 'preact/hooks';
import type { ListData } from '../collection/listView/listData.ts';
import type { ItemContext } from './itemContext.ts';
import { measureRoom, type RoomOnPage } from './useRoom.ts';

interface OpenListOptions {
  readonly field: RefObject<HTMLElement | null>;
  /** The selected rows. */
  readonly items: readonly ItemContext[];
  readonly onFilter: ((search: { readonly searchText: string }) => void) | undefined;
}

/** What goes on in the list of a field from opening to closing: what is looked for, and which row is the current one. */
export function useOpenList({ field, items, onFilter }: OpenListOptions) {
  /** What the list had when it opened. While it is closed, there is none. */
  const [startRoom, setStartRoom] = useState<RoomOnPage>();
  const [searchText, setSearchText] = useState('');
  const [currentKey, setCurrentKey] = useState<unknown>();
  /** The selected rows alone. Those that the user takes away stay on show, so that they can take them back. */
  const [selected, setSelected] = useState<ListData>();

  const search = (text: string) => {
    setSearchText(text);
    setCurrentKey(undefined);
    setSelected(undefined);
    onFilter?.({ searchText: text });
  };
  const open = () => {
    // Measured before anything changes for the list, or the browser would have to lay out the page once more.
    const room = startRoom ?? (field.current ? measureRoom(field.current) : undefined);
    setStartRoom((before) => before ?? room);
  };
  return {
    startRoom,
    searchText,
    currentKey,
    setCurrentKey,
    selected,
    open,
    close() {
      setStartRoom(undefined);
      setCurrentKey(undefined);
      setSelected(undefined);
      if (searchText) search('');
    },
    search(text: string) {
      open();
      search(text);
    },
    showSelected(isWanted: boolean) {
      open();
      setCurrentKey(undefined);
      setSelected(isWanted ? { offset: 0, data: items, totalSize: items.length, sizePrecision: 'exact' } : undefined);
    },
  };
}
