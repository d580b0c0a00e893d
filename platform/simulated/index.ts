export { SimulatedPhone, type SimulatedPhoneOptions } from './phone.ts';
