import { useLayoutEffect } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { Icon, type IconName } from '../../app/Icon.tsx';
import { useAppNavigation } from '../../app/routes.ts';
import { t } from '../../app/texts/texts.ts';
import { useColors } from '../../app/theme.tsx';

const BUTTONS = [
  { screen: 'Calendar', icon: 'calendar' },
  { screen: 'Totals', icon: 'chart' },
] as const satisfies { screen: string; icon: IconName }[];

/** Puts buttons for the calendar and the totals into the screen's header. */
export function useHeaderButtons(): void {
  const navigation = useAppNavigation();
  useLayoutEffect(() => navigation.setOptions({ headerRight: () => <HeaderButtons /> }), [navigation]);
}

function HeaderButtons() {
  const colors = useColors();
  const navigation = useAppNavigation();
  const labels = { Calendar: t.calendarScreenTitle, Totals: t.totalsScreenTitle };
  return (
    <View style={styles.buttons}>
      {BUTTONS.map(({ screen, icon }) => (
        <Pressable
          key={screen}
          role="button"
          aria-label={labels[screen]}
          onPress={() => navigation.navigate(screen)}
          style={({ pressed, hovered }) => [
            styles.button,
            hovered && { backgroundColor: colors.cardNested },
            pressed && styles.pressed,
          ]}
        >
          <Icon name={icon} size={22} color={colors.text} />
        </Pressable>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  buttons: { flexDirection: 'row', paddingRight: 8 },
  button: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center', borderRadius: 22 },
  pressed: { opacity: 0.6 },
});
