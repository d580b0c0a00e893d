export * from '../time/gantt/index.ts';
