export { ProgressFill, ProgressRing } from './drawings.tsx';
export { ProgressBar } from './progressBar.tsx';
export { ProgressCircle } from './progressCircle.tsx';
