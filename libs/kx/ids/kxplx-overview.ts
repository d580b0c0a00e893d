export * from '../plx/overview/index.ts';
