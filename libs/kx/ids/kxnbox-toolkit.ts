export * from '../nbox/index.ts';
