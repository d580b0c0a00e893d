export { ProgressBar } from '../controls/progress/progressBar.tsx';
