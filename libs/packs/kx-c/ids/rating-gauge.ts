export { RatingGauge } from '../ratingGauge/ratingGauge.tsx';
