export { answerHttpCase, httpCases } from '../http.cases.ts';
export { SimulatedPhone, type SimulatedPhoneOptions } from './phone.ts';
export { qrCode } from './sampleCode.ts';
export type { ServerSocket } from './sockets.ts';
