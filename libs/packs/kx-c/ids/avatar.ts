export { Avatar } from '../avatar/avatar.tsx';
