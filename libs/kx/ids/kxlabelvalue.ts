import '../controls/form/labelValue.ts';
