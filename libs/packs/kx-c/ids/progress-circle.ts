export { ProgressCircle } from '../progress/progressCircle.tsx';
