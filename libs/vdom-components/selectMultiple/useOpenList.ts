import { useState } from 'preact/hooks';
import type { ListData } from '../collection/listView/listData.ts';
import type { ItemContext } from './itemContext.ts';

type Search = { readonly searchText: string };

/** What goes on in the list of a field from opening to closing: what is looked for, and which row is the current one. */
export function useOpenList(items: readonly ItemContext[], onFilter: ((search: Search) => void) | undefined) {
  const [isOpen, setOpen] = useState(false);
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
  return {
    isOpen,
    searchText,
    currentKey,
    setCurrentKey,
    selected,
    open: () => setOpen(true),
    close() {
      setOpen(false);
      setCurrentKey(undefined);
      setSelected(undefined);
      if (searchText) search('');
    },
    search(text: string) {
      setOpen(true);
      search(text);
    },
    showSelected(isWanted: boolean) {
      setOpen(true);
      setCurrentKey(undefined);
      setSelected(isWanted ? { offset: 0, data: items, totalSize: items.length, sizePrecision: 'exact' } : undefined);
    },
  };
}
