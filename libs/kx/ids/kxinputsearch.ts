export { InputSearch } from '../selects/kxinputsearch/inputSearch.tsx';
export type { InputSearchProps } from '../selects/kxinputsearch/searchOptions.ts';
