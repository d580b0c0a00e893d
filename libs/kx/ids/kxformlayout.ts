import '../controls/form/formLayout.ts';
