// Apart from the other helpers for markup, since its library is large and the login needs none of it.
export { cleanMarkup } from '../kernel/cleanMarkup.ts';
