export { TimeAxis, type TimeAxisOptions, TimeAxisUtils } from '../time/axis/index.ts';
export {
  createScaleConverters,
  createVerticalScaleConverters,
} from '../time/scaleConverters.ts';
