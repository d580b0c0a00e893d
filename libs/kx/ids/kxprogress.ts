export { ProgressBar } from '../controls/progress/progressBar.tsx';
export { ProgressCircle } from '../controls/progress/progressCircle.tsx';
