export * from '../panzoom/index.ts';
