import { type ReactNode, useRef, useState } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { AppBar } from './AppBar.tsx';
import { focusOn } from './kit/keptFocus.ts';
import { DropDown, type NavItem, Rail } from './NavMenu.tsx';

interface NavShellProps {
  items: readonly NavItem[];
  selectedId?: string;
  children: ReactNode;
}

const DOCKED_FROM = 700;

/** The frame of the home screen: an app bar, and a menu that is a column next to the content or drops down over it. */
export function NavShell({ items, selectedId, children }: NavShellProps) {
  const window = useWindowDimensions();
  const isDocked = Math.min(window.width, window.height) >= DOCKED_FROM;
  const [menu, setMenu] = useState({ isDocked, isOpen: isDocked });
  // When the window switches to the other layout, the menu returns to that layout's initial state.
  if (menu.isDocked !== isDocked) setMenu({ isDocked, isOpen: isDocked });
  const { isOpen } = menu;
  const setOpen = (open: boolean) => setMenu({ isDocked, isOpen: open });
  const button = useRef<View>(null);
  const close = () => {
    setOpen(false);
    focusOn(button);
  };
  const rows = { items, selectedId };

  return (
    <View style={styles.shell}>
      <AppBar buttonRef={button} isOpen={isOpen} onToggle={() => setOpen(!isOpen)} />
      {!isDocked && <DropDown {...rows} isOpen={isOpen} onClose={close} />}
      <View style={styles.body}>
        {isDocked && <Rail {...rows} isOpen={isOpen} />}
        <View role="main" style={styles.content}>
          {children}
        </View>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  shell: { flex: 1 },
  body: { flex: 1, flexDirection: 'row' },
  content: { flex: 1 },
});
