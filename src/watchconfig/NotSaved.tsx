import { Words } from '../app/kit/Words.tsx';
import { either } from '../base/language.ts';

/** Stands by what was typed for as long as the watch holds something else, also after a write that failed. */
export const NotSaved = () => (
  <Words as="small" tone="warning">
    {either('Not saved yet', 'Pas encore enregistré')}
  </Words>
);
