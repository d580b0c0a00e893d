export { TimeAxis, type TimeAxisOptions, TimeAxisUtils } from '../time/axis/index.ts';
export { createScaleConverters, createUprightScaleConverters } from '../time/scaleConverters.ts';
