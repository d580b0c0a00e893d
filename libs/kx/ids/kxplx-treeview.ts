export * from '../hierarchy/index.ts';
