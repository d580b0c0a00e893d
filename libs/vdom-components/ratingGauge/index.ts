export { RatingGauge } from './ratingGauge.tsx';
