export { Menu } from '../controls/menu/menu.ts';
export type { MenuOpenOptions, MenuOptions } from '../controls/menu/menuOptions.ts';
