export { Label, type LabelOptions } from '../controls/label/label.ts';
