export { NavigationList } from '../navigationlist/navigationList.ts';
export type { NavigationListOptions } from '../navigationlist/navigationListOptions.ts';
