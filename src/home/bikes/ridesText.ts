import { s } from '../../base/defineTexts.ts';
import { either } from '../../base/language.ts';

/** What an import of rides brought; Home's library has them by then. */
export function ridesText(newCount: number): string {
  if (!newCount) {
    return either(
      'All rides are already in your library.',
      'Toutes les sorties sont déjà dans votre bibliothèque.',
    );
  }
  return either(
    `${newCount} new ride${s(newCount)} — open Activities to see ${newCount === 1 ? 'it' : 'them'}.`,
    `${newCount} nouvelle${s(newCount)} sortie${s(newCount)} — à voir dans Activités.`,
  );
}
