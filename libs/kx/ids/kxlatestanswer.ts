export { LatestAnswer } from '../kernel/latestAnswer.ts';
