export { Avatar, avatarBackgrounds, avatarSizes } from './avatar.tsx';
export { cssUrl } from './cssUrl.ts';
