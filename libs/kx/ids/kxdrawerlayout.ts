export { DrawerLayout } from '../controls/drawers/drawerLayout.tsx';
