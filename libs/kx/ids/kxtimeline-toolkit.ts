export * from '../time/timeline/index.ts';
