import '../controls/label/register.ts';

export { Label, type LabelOptions } from '../controls/label/label.ts';
