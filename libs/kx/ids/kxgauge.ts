export { KxLedGauge, type KxLedGaugeElement } from '../charts/elements/kxLedGauge.ts';
export { KxRatingGauge, type KxRatingGaugeElement } from '../charts/elements/kxRatingGauge.ts';
export { KxStatusMeterGauge, type KxStatusMeterGaugeElement } from '../charts/elements/kxStatusMeterGauge.ts';
