export { KxStatusMeterGauge, type KxStatusMeterGaugeElement } from '../charts/elements/kxStatusMeterGauge.ts';
