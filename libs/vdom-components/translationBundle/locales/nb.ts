export { texts } from './no.ts';
