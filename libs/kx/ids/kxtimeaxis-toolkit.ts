export { TimeAxis, type TimeAxisOptions, TimeAxisUtils } from '../time/axis/index.ts';
export {
  createDatedScaleConverters,
  createScaleConverters,
  createVerticalScaleConverters,
} from '../time/scaleConverters.ts';
