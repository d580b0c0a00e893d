export { whenDocumentReady } from '../kernel/documentReady.ts';
