export * as AnimationUtils from '../kernel/animation/animationUtils.ts';
