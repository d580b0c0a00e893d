export { ProgressBar } from '../progress/progressBar.tsx';
