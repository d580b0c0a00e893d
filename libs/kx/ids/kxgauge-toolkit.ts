export type { GaugeOptions, StatusMeterOptions } from '../charts/gauge/gaugeOptions.ts';
export { LedGauge } from '../charts/gauge/ledGauge.ts';
export { RatingGauge } from '../charts/gauge/ratingGauge.ts';
export type { RatingOptions } from '../charts/gauge/ratingOptions.ts';
export { StatusMeterGauge } from '../charts/gauge/statusMeterGauge.ts';
