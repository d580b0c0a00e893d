export { renderFunnel } from './funnelRenderer.ts';
export { renderPyramid } from './pyramidRenderer.ts';
