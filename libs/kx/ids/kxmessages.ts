import '../messages/area/register.ts';
