import '../selects/kxoptgroup/optionGroup.ts';
