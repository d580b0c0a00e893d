// Separate from the other markup helpers, because its library is large and the sign-in page doesn't need it.
export { cleanMarkup } from '../kernel/cleanMarkup.ts';
