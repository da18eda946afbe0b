import { askBefore } from '../../app/askBefore.ts';
import { Badge } from '../../app/kit/Badge.tsx';
import { Card } from '../../app/kit/Card.tsx';
import { IconButton } from '../../app/kit/IconButton.tsx';
import { ListRow } from '../../app/kit/ListRow.tsx';
import { useAppNavigation } from '../../app/routes.ts';
import { sportTitle } from '../../app/texts/sportTitles.ts';
import { t } from '../../app/texts/texts.ts';
import { useColors } from '../../app/theme.tsx';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { ACTIVITY_TYPES, activityIconName } from '../../library/sports/sportNames.ts';
import type { ExerciseModeView } from './decode.ts';
import type { SportModeSummaryRow } from './menuSummary.ts';
import type { CustomModes } from './readModes.ts';
import type { ModeProps, SportModes } from './sportModes.ts';
import { maxDisplaysForVariant } from './variants.ts';

/** One sport mode; a tap opens its editor. */
export function ModeCard({ modes, mode, position }: ModeProps) {
  const navigation = useAppNavigation();
  const { held } = useStore(modes);
  const { name, activityId } = mode.settings;
  const sport = ACTIVITY_TYPES[activityId];
  const about = held?.isLegacy ? sport && sportTitle(sport.name) : displaysText(mode, held?.variant);
  const isInMenu = !held?.menu || held.menu.modes.some(({ exercises }) => exercises.includes(position));
  return (
    <Card padding={8}>
      <ListRow
        title={name}
        detail={[about, isInMenu ? '' : notInMenu()].filter(Boolean).join(' · ')}
        icon={activityIconName(sport?.name)}
        iconColor={sport?.color}
        isLink
        onPress={() => navigation.push('SportModes', { mode: position })}
      >
        {held?.menu && (
          <DeleteButton
            modes={modes}
            name={name}
            isInUse={isInMenu}
            onDelete={(asked) => modes.remove({ name, position }, asked)}
          />
        )}
      </ListRow>
    </Card>
  );
}

const notInMenu = () => either('not in the watch’s menu', 'absent du menu de la montre');

export const displaysText = ({ displays }: ExerciseModeView, variant?: string): string =>
  t.sportModesDisplaysCount(
    displays.filter(({ isBuiltIn }) => !isBuiltIn).length,
    maxDisplaysForVariant(variant),
  );

export function MultisportCard({ modes, entry }: { modes: SportModes; entry: SportModeSummaryRow }) {
  const { name, legs, activityId, position } = entry;
  return (
    <Card padding={8}>
      <ListRow
        title={name}
        detail={legs.join(' → ')}
        icon="activity"
        iconColor={ACTIVITY_TYPES[activityId]?.color}
      >
        <Badge label={t.sportModesMultiBadge} />
        <DeleteButton
          modes={modes}
          name={name}
          onDelete={(asked) => modes.removeMultisport({ name, position }, asked)}
        />
      </ListRow>
    </Card>
  );
}

interface DeleteButtonProps {
  modes: SportModes;
  name: string;
  /** If false, nobody would miss the mode, so it is deleted without a question. */
  isInUse?: boolean;
  /** `asked`: the modes that were on the screen when the user was asked. */
  onDelete(asked: CustomModes | null): void;
}

function DeleteButton({ modes, name, isInUse = true, onDelete }: DeleteButtonProps) {
  const colors = useColors();
  const { held, job } = useStore(modes);
  const ask = () =>
    askBefore(
      held,
      {
        title: t.sportModesDeleteTitle,
        message: t.sportModesDeleteMsg(name),
        yes: t.sportModesDeleteBtn,
        isDestructive: true,
      },
      onDelete,
    );
  return (
    <IconButton
      icon="delete"
      label={`${t.sportModesDeleteBtn} ${name}`}
      color={colors.error}
      disabled={job !== null}
      onPress={isInUse ? ask : () => onDelete(held)}
    />
  );
}
