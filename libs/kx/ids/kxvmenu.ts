export { type MenuTrigger, VMenu, type VMenuProps } from '../controls/menu/vMenu.tsx';
