// Older name of `kxs/kxprogress`.
export * from './kxprogress.ts';
