export { SimulatedPhone, type SimulatedPhoneOptions } from './phone.ts';
export { qrCode } from './sampleCode.ts';
