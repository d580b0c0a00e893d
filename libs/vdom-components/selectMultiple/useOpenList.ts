import type { RefObject } from 'preact';
import { useState } from 'preact/hooks';
import type { ListData } from '../collection/listView/listData.ts';
import type { ItemContext } from './itemContext.ts';
import { measureRoom, type RoomOnPage } from './useRoom.ts';

interface OpenListOptions {
  readonly field: RefObject<HTMLElement | null>;
  /** Selected rows. */
  readonly items: readonly ItemContext[];
  readonly onFilter: ((search: { readonly searchText: string }) => void) | undefined;
}

/**
 * Manages the list of a field from opening to closing: the search text, the current row and the filter for selected
 * rows.
 */
export function useOpenList({ field, items, onFilter }: OpenListOptions) {
  /** The available room when the list opened. Undefined while it's closed. */
  const [startRoom, setStartRoom] = useState<RoomOnPage>();
  const [searchText, setSearchText] = useState('');
  const [currentKey, setCurrentKey] = useState<unknown>();
  /**
   * The selected rows, if only these are shown. Rows that the user deselects stay visible, so that they can be selected
   * again.
   */
  const [selectedRows, setSelectedRows] = useState<ListData>();

  const search = (text: string) => {
    setSearchText(text);
    setCurrentKey(undefined);
    setSelectedRows(undefined);
    onFilter?.({ searchText: text });
  };
  const open = () => {
    // Measured before the list causes any changes, or the browser would have to calculate the layout twice.
    const room = startRoom ?? (field.current ? measureRoom(field.current) : undefined);
    setStartRoom((before) => before ?? room);
  };
  return {
    startRoom,
    searchText,
    currentKey,
    setCurrentKey,
    selectedRows,
    open,
    /** Hides the list, but continues the search. */
    hide: () => setStartRoom(undefined),
    close() {
      setStartRoom(undefined);
      setCurrentKey(undefined);
      setSelectedRows(undefined);
      if (searchText) search('');
    },
    search(text: string) {
      open();
      search(text);
    },
    showSelected(onlySelected: boolean) {
      open();
      setCurrentKey(undefined);
      setSelectedRows(
        onlySelected ? { offset: 0, data: items, totalSize: items.length, sizePrecision: 'exact' } : undefined,
      );
    },
  };
}
