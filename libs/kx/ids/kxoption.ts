import '../widget/option/option.ts';
