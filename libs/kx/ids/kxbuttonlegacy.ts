export { ButtonLegacy } from '../controls/button/buttonLegacy.ts';
