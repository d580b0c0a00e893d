export { type Timer, TimerUtils } from '../kernel/timer.ts';
