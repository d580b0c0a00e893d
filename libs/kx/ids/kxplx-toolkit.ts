export * from '../plx/toolkit/index.ts';
