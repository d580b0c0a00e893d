export { KxDiagram, type KxDiagramElement, kxDiagram } from '../diagram/elements/kxDiagram.ts';
export * from './kxdiagram-toolkit.ts';
