// The older name.
export * from './kxprogress.ts';
