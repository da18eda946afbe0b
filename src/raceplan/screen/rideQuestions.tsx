import { Button } from '../../app/kit/Button.tsx';
import { FieldRow } from '../../app/kit/FieldRow.tsx';
import { Row, Stack } from '../../app/kit/layout.tsx';
import { SwitchLine } from '../../app/kit/SwitchLine.tsx';
import { TextLink } from '../../app/kit/TextLink.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { fmtDate, typedDay, weekdayOf } from '../../base/dates.ts';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { fmtDur } from '../engine/durationText.ts';
import { hoursIn } from './answers.ts';
import type { Planner, PlannerProps } from './planner.ts';
import { SignalNote } from './signals.tsx';

const useAnswers = (planner: Planner) => useStore(planner, (state) => state.answers);

interface ClockFieldProps extends PlannerProps {
  caption: string;
  name: 'startTime' | 'usualBed' | 'usualWake' | 'noRideFrom' | 'noRideTo';
}

const ClockField = ({ planner, caption, name }: ClockFieldProps) => (
  <FieldRow
    caption={caption}
    placeholder="HH:MM"
    value={useAnswers(planner)[name]}
    onChangeText={(text) => planner.answer({ [name]: text })}
  />
);

export function StartQuestion({ planner }: PlannerProps) {
  const { startDate, eventName } = useAnswers(planner);
  const day = typedDay(startDate);
  return (
    <Stack>
      <Row>
        <FieldRow
          caption="Date"
          placeholder={either('DD/MM/YYYY', 'JJ/MM/AAAA')}
          // Until somebody types, the date is written as it is stored.
          value={day === startDate ? fmtDate(startDate) : startDate}
          unit={day ? weekdayOf(day) : undefined}
          onChangeText={planner.typeDate}
        />
        <ClockField planner={planner} caption={either('Time', 'Heure')} name="startTime" />
      </Row>
      <Words tone="muted">{either('In local time at the start.', 'À l’heure locale du départ.')}</Words>
      <Row>
        <FieldRow
          caption={either('Event', 'Épreuve')}
          placeholder={either('Event name (optional)', 'Nom de l’épreuve (facultatif)')}
          value={eventName}
          onChangeText={(text) => planner.answer({ eventName: text })}
        />
      </Row>
    </Stack>
  );
}

export function SpeedQuestion({ planner }: PlannerProps) {
  const { baseSpeed } = useAnswers(planner);
  const calibration = useStore(planner, (state) => state.calibration);
  return (
    <Stack>
      <FieldRow
        inputMode="decimal"
        unit="km/h"
        accessibilityLabel={either('Speed on a flat road', 'Vitesse sur le plat')}
        placeholder={either('On a flat road, e.g. 25', 'Sur le plat, par ex. 25')}
        value={baseSpeed}
        onChangeText={planner.typeSpeed}
      />
      <Button
        label={either('From an activity', 'D’après une activité')}
        variant="outline"
        icon="cycling"
        onPress={planner.calibrate}
      />
      <Words tone="muted" live>
        {calibration ||
          either(
            'Type the speed that you hold on a flat road, or pick the FIT file of a ride to work it out. If you leave it blank, the plan uses a cautious 22 km/h. You can change it later.',
            'Indiquez la vitesse que vous tenez sur le plat, ou choisissez le fichier FIT d’une activité à vélo pour la calculer. Sans réponse, le plan retient 22 km/h, par prudence. Vous pourrez la modifier plus tard.',
          )}
      </Words>
    </Stack>
  );
}

interface HoursFieldProps {
  label: string;
  placeholder: string;
  value: string;
  onChangeText(text: string): void;
}

const HoursField = ({ label, ...field }: HoursFieldProps) => (
  <>
    <FieldRow inputMode="decimal" unit="h" accessibilityLabel={label} {...field} />
    {field.value.trim() !== '' && hoursIn(field.value) === null && (
      <Words as="small" tone="alert" live>
        {either('Type the hours like 7.5, 7:30 or 7h30.', 'Saisissez les heures ainsi : 7,5, 7:30 ou 7h30.')}
      </Words>
    )}
  </>
);

export function TimeOffQuestion({ planner }: PlannerProps) {
  const { stopTotal, sleep, fatigueOn, noRideOn, noRideFrom, noRideTo } = useAnswers(planner);
  const suggestedS = useStore(planner, ({ plan }) => plan?.timeline.sleep_suggested_s ?? 0);
  return (
    <Stack gap={18}>
      <Stack gap={6}>
        <Words as="strong">{either('Food & rest stops', 'Repas et pauses')}</Words>
        <HoursField
          label={either('Food & rest stops', 'Repas et pauses')}
          placeholder={either('Hours, all short stops added up', 'Heures, toutes les pauses réunies')}
          value={stopTotal}
          onChangeText={planner.typeStopTotal}
        />
        <Words tone="muted">
          {either(
            'The total of all stops at controls, for food and for rest. It is spread over the ride and doesn’t include sleep, which comes below. Leave blank for the usual time.',
            'Vos pauses aux contrôles, pour manger et souffler, additionnées puis réparties sur l’itinéraire. Le sommeil n’en fait pas partie (voir dessous). Laissez vide pour la durée habituelle.',
          )}
        </Words>
      </Stack>
      <Stack gap={6}>
        <Words as="strong">{either('Sleep', 'Sommeil')}</Words>
        {noRideOn ? (
          <>
            <Words>
              {either(
                `🌙 You sleep from ${noRideFrom} to ${noRideTo}, the hours when you never ride.`,
                `🌙 Vous dormez de ${noRideFrom} à ${noRideTo}, les heures où vous ne roulez jamais.`,
              )}
            </Words>
            <Row style={{ marginHorizontal: -8 }}>
              <TextLink
                label={either('Type hours of sleep instead', 'Saisir plutôt une durée de sommeil')}
                onPress={() => planner.answer({ noRideOn: false })}
              />
            </Row>
          </>
        ) : (
          <>
            <HoursField
              label={either('Sleep', 'Sommeil')}
              placeholder={either('Hours of sleep (0 if none)', 'Heures de sommeil (0 sans dormir)')}
              value={sleep}
              onChangeText={(text) => planner.answer({ sleep: text })}
            />
            <Words tone="muted">
              {either(
                'The total of your sleep on the way. The plan finds the best places for it.',
                'Votre temps de sommeil total en route. Le plan trouve les meilleurs endroits pour dormir.',
              )}
            </Words>
            {suggestedS > 0 && (
              <SignalNote signal="amber">
                {either(
                  `🌙 Usual for a ride this long: about ${fmtDur(suggestedS)}.`,
                  `🌙 Habituel pour un itinéraire aussi long : environ ${fmtDur(suggestedS)}.`,
                )}
              </SignalNote>
            )}
          </>
        )}
      </Stack>
      <Stack gap={6}>
        <SwitchLine
          label={either('Take fatigue into account', 'Tenir compte de la fatigue')}
          value={fatigueOn}
          onValueChange={(on) => planner.answer({ fatigueOn: on })}
        />
        {fatigueOn && (
          <Words tone="muted">
            {either(
              'For rides that run into the night (or several): you slow down as sleep pressure builds and your body clock dips, and a short night leaves some of it behind. Uses your usual sleep (next step). Leave off for a day ride.',
              'Pour rouler dans la nuit, ou plusieurs : on ralentit quand le besoin de sommeil monte et que l’horloge interne baisse, et une nuit courte n’efface pas tout. Utilise vos heures habituelles (étape suivante). À laisser désactivé pour une journée.',
            )}
          </Words>
        )}
      </Stack>
    </Stack>
  );
}

export function HoursQuestion({ planner }: PlannerProps) {
  const { noRideOn } = useAnswers(planner);
  return (
    <Stack gap={18}>
      <Stack gap={6}>
        <Words as="strong">{either('Your usual sleep', 'Votre sommeil habituel')}</Words>
        <Row>
          <ClockField planner={planner} caption={either('Bed', 'Coucher')} name="usualBed" />
          <ClockField planner={planner} caption={either('Wake', 'Réveil')} name="usualWake" />
        </Row>
        <Words tone="muted">
          {either(
            'Your body clock follows these hours. The plan uses them to work out when you get sleepy on the way.',
            'Votre horloge interne suit ces heures. Le plan en déduit quand vous aurez sommeil en route.',
          )}
        </Words>
      </Stack>
      <Stack gap={6}>
        <Words as="strong">{either('Hours you never ride', 'Les heures où vous ne roulez jamais')}</Words>
        <SwitchLine
          label={either(
            'There are hours I never ride (night, curfew…)',
            'Il y a des heures où je ne roule jamais (nuit, interdiction…)',
          )}
          value={noRideOn}
          onValueChange={(on) => planner.answer({ noRideOn: on })}
        />
        {noRideOn && (
          <Row>
            <ClockField planner={planner} caption={either('From', 'De')} name="noRideFrom" />
            <ClockField planner={planner} caption={either('to', 'à')} name="noRideTo" />
          </Row>
        )}
        <Words tone="muted">
          {noRideOn
            ? either(
                'The plan never has you riding in these hours: you stop and rest until they end. That rest IS your sleep: the hours of sleep that you typed don’t count. For example 23:00 to 03:30, or 21:00 to 06:00 where the event has a curfew. Your plan then shows the days and nights that follow from it.',
                'Le plan ne vous fait jamais rouler à ces heures : vous vous arrêtez jusqu’à ce qu’elles soient passées. Ce repos EST votre sommeil : les heures de sommeil saisies avant ne comptent pas. Par exemple de 23:00 à 03:30, ou de 21:00 à 06:00 si l’épreuve l’impose. Le plan montre ensuite les jours et les nuits qui en résultent.',
              )
            : either(
                'Optional. Switch it on if you don’t want to ride at certain hours, or the event forbids it. Otherwise the plan finds the best places for the hours of sleep that you typed.',
                'Facultatif. À activer si vous refusez de rouler à certaines heures, ou si l’épreuve l’interdit. Sinon, le plan trouve les meilleurs endroits pour la durée de sommeil saisie.',
              )}
        </Words>
      </Stack>
    </Stack>
  );
}
