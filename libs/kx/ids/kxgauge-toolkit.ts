export type { GaugeOptions, StatusMeterOptions } from '../charts/gauge/gaugeOptions.ts';
export { StatusMeterGauge } from '../charts/gauge/statusMeterGauge.ts';
