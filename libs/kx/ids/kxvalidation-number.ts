export * from '../locale/legacy/number.ts';
