export { MenuButton, type MenuButtonProps } from '../controls/button/menuButton.tsx';
