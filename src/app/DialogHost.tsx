import { type CSSProperties, useId, useLayoutEffect, useRef } from 'react';
import { createPortal } from 'react-dom';
import { useStore } from '../base/store.ts';
import { useBackCloses } from '../phone/browser/back.ts';
import { closeAlert, ignoreSecondTap, type OpenAlert, shown } from '../phone/browser/dialogs.ts';
import { useOwnPresses } from '../phone/browser/ownPresses.tsx';
import { appearance } from '../phone/browser/StatusBar.tsx';
import { inTextSize } from '../phone/browser/styleSheet.ts';
import { texts } from '../phone/browser/texts.ts';
import type { AlertButton } from '../phone/dialogs.ts';
import { phone } from '../phone/phone.ts';
import { cornerRadius, darkColors, lightColors, type Palette, spacing, textSize } from './theme.tsx';

/** Draws the phone's alerts and toasts on top of the app. */
export function DialogHost() {
  const { alerts, toast, isCovered } = useStore(shown);
  const { isDark } = useStore(appearance);
  const palette = (isDark ?? phone().surroundings.colorScheme() === 'dark') ? darkColors : lightColors;
  return (
    <>
      {alerts.map((alert) => (
        <Alert key={alert.id} alert={alert} palette={palette} isCovered={isCovered} />
      ))}
      {createPortal(
        <>
          {isCovered && <div style={coverStyle} />}
          <div role="status" style={toastPlace}>
            {toast && (
              <div key={toast.id} style={toastStyle(palette)}>
                {toast.text}
              </div>
            )}
          </div>
        </>,
        // In the same element as the app's sheets, which would otherwise cover it.
        document.body,
      )}
    </>
  );
}

interface AlertProps {
  alert: OpenAlert;
  palette: Palette;
  isCovered: boolean;
}

function Alert({ alert, palette, isCovered }: AlertProps) {
  const dialog = useRef<HTMLDialogElement>(null);
  const titleId = useId();
  const messageId = useId();
  const buttons: readonly AlertButton[] = alert.buttons?.length ? alert.buttons : [{ text: texts.ok }];

  const press = (button?: AlertButton) => {
    closeAlert(alert.id);
    button?.onPress?.();
  };
  const dismiss = () => {
    if (alert.dismissable !== false) press(buttons.find(({ style }) => style === 'cancel'));
  };
  useBackCloses(true, dismiss);
  useLayoutEffect(() => {
    const element = dialog.current;
    element?.showModal();
    ignoreSecondTap();
    return () => {
      // Returns the focus to where it was.
      element?.close();
      ignoreSecondTap();
    };
  }, []);

  return (
    <dialog
      ref={dialog}
      role="alertdialog"
      aria-labelledby={titleId}
      aria-describedby={alert.message ? messageId : undefined}
      style={{ ...dialogStyle(palette), pointerEvents: isCovered ? 'none' : undefined }}
      onCancel={(event) => {
        event.preventDefault();
        dismiss();
      }}
      onClose={() => dialog.current?.showModal()}
      onKeyDown={(event) => {
        // What is underneath must not react to the key too.
        event.stopPropagation();
        if (event.key !== 'Escape') return;
        event.preventDefault();
        dismiss();
      }}
      {...useOwnPresses()}
      onClick={(event) => {
        if (event.target === dialog.current) dismiss();
      }}
    >
      <div style={cardStyle}>
        <h2 id={titleId} style={titleStyle}>
          {alert.title}
        </h2>
        {alert.message && (
          <p id={messageId} style={messageStyle(palette)}>
            {alert.message}
          </p>
        )}
        <div style={buttonsStyle(buttons.length)}>
          {buttons.map((button) => (
            <button
              key={button.text}
              type="button"
              // biome-ignore lint/a11y/noAutofocus: an alert takes the focus, on its least harmful button
              autoFocus={button === (buttons.find(({ style }) => style === 'cancel') ?? buttons.at(-1))}
              style={buttonStyle(palette, button)}
              onClick={() => press(button)}
            >
              {button.text}
            </button>
          ))}
        </div>
      </div>
    </dialog>
  );
}

/** The same font as the app's own texts. */
const FONT = '-apple-system, BlinkMacSystemFont, "Segoe UI", Roboto, Helvetica, Arial, sans-serif';

const dialogStyle = (palette: Palette): CSSProperties => ({
  padding: 0,
  border: `1px solid ${palette.border}`,
  borderRadius: cornerRadius.card,
  width: 'min(400px, calc(100vw - 48px))',
  maxHeight: 'calc(100dvh - 64px)',
  background: palette.card,
  color: palette.text,
  fontFamily: FONT,
  boxShadow: '0 12px 40px rgba(0, 0, 0, 0.35)',
});

const cardStyle: CSSProperties = { padding: spacing.large, paddingBottom: spacing.medium };

const titleStyle: CSSProperties = {
  margin: 0,
  fontSize: inTextSize(textSize.title),
  lineHeight: 1.3,
  overflowWrap: 'anywhere',
};

const messageStyle = (palette: Palette): CSSProperties => ({
  margin: `${spacing.small}px 0 0`,
  color: palette.mutedText,
  fontSize: inTextSize(textSize.subtitle),
  lineHeight: 1.45,
  whiteSpace: 'pre-wrap',
  overflowWrap: 'anywhere',
});

const buttonsStyle = (count: number): CSSProperties => ({
  display: 'flex',
  flexDirection: count > 2 ? 'column' : 'row',
  flexWrap: 'wrap',
  alignItems: count > 2 ? 'flex-end' : 'center',
  justifyContent: 'flex-end',
  gap: spacing.small,
  marginTop: spacing.medium,
});

const buttonStyle = (palette: Palette, { style }: AlertButton): CSSProperties => ({
  minHeight: 44,
  padding: `0 ${spacing.medium}px`,
  border: 0,
  borderRadius: cornerRadius.small,
  background: 'transparent',
  color: { destructive: palette.error, cancel: palette.mutedText, default: palette.primaryInk }[
    style ?? 'default'
  ],
  font: `600 ${inTextSize(textSize.subtitle)} ${FONT}`,
  cursor: 'pointer',
});

const coverStyle: CSSProperties = { position: 'fixed', inset: 0, zIndex: 10000 };

const toastPlace: CSSProperties = {
  position: 'fixed',
  insetInline: spacing.large,
  bottom: `calc(env(safe-area-inset-bottom) + 56px)`,
  zIndex: 10000,
  display: 'flex',
  justifyContent: 'center',
  pointerEvents: 'none',
};

const toastStyle = (palette: Palette): CSSProperties => ({
  maxWidth: 480,
  padding: '12px 20px',
  borderRadius: 24,
  background: palette.text,
  color: palette.background,
  font: `500 ${inTextSize(textSize.bodyLarge)}/1.4 ${FONT}`,
  boxShadow: '0 4px 16px rgba(0, 0, 0, 0.3)',
  animation: 'phone-toast 160ms ease-out',
});
