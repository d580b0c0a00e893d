export { Avatar, avatarBackgrounds, avatarSizes } from './avatar.tsx';
