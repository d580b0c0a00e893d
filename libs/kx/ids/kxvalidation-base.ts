export * from '../locale/legacy/base.ts';
