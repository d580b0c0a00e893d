export { DrawerPopup } from '../controls/drawers/drawerPopup.tsx';
