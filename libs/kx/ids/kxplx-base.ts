export * from '../plx/base/index.ts';
