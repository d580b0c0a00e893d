export * as SoundUtils from '../kernel/soundUtils.ts';
