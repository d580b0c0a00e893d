export { Avatar } from '../controls/avatar/avatar.tsx';
