export type { TreeDataProvider } from '../providers/contract.ts';
