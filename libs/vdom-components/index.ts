export * from './environment/index.ts';
export * from './layer/index.ts';
export * from './translationBundle/index.ts';
