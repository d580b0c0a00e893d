export { ListView } from '../collections/listview/listView.ts';
export type { ItemContext, ListViewOptions, ScrollPosition } from '../collections/listview/listViewOptions.ts';
