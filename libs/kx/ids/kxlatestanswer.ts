export { LatestRequest } from '../kernel/latestAnswer.ts';
