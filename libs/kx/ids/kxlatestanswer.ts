export { LatestRequest } from '../kernel/latestRequest.ts';
