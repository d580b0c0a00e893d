export * as LabelledByUtils from '../controls/label/labelledByUtils.ts';
