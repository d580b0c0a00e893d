export type { CardFieldName, CardFields } from '../scan/cardFields.ts';
export { CardInterpreter } from '../scan/cardInterpreter.ts';
export type { OcrPathProvider } from '../scan/ocrConfig.ts';
export { type CardFault, ScanCard } from '../scan/scanCard.ts';
export { ScanProcess } from '../scan/scanProcess.ts';
export { ScanResultProvider } from '../scan/scanResultProvider.ts';
export { type ScanStatus, ScanStatusConstants } from '../scan/scanStatus.ts';
export { type ReportStep, TextRecognition } from '../scan/textRecognition.ts';
export { TitleKeywordsUpdateHandler } from '../scan/titleKeywords.ts';
