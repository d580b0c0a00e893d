import './kxeditablevalue.ts';

export { ColorSpectrum, type ColorSpectrumOptions } from '../inputs/colorspectrum/colorSpectrum.ts';
