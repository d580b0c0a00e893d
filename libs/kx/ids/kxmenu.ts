import '../controls/menu/register.ts';

export { Menu } from '../controls/menu/menu.ts';
export type { MenuOpenOptions, MenuOptions } from '../controls/menu/options.ts';
