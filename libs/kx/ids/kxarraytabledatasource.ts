export { ArrayTableDataSource, type ArrayTableOptions } from '../providers/older/arrayTableDataSource.ts';
