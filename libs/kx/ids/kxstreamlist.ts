export { StreamList } from '../collections/streamlist/streamList.tsx';
export type { StreamListProps, StreamPosition } from '../collections/streamlist/streamListOptions.ts';
