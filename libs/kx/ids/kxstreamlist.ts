export type { StreamListProps, StreamPosition } from '../collections/streamlist/options.ts';
export { StreamList } from '../collections/streamlist/streamList.tsx';
