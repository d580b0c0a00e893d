import './kxeditablevalue.ts';

export { Slider, type SliderOptions } from '../inputs/slider/slider.ts';
