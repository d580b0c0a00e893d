export { getLabelFormatInfo, type LabelFormatInfo, type LabelFormatOptions } from '../charts/axis/labelFormatInfo.ts';
