import { phone } from './phone.ts';

export interface AlertButton {
  text: string;
  style?: 'default' | 'cancel' | 'destructive';
  onPress?: () => void;
}

export interface AlertRequest {
  title: string;
  message?: string;
  /** Without any, the alert has a single "OK". */
  buttons?: readonly AlertButton[];
  /** If false, a tap outside, Escape and Back don't close the alert. */
  dismissable?: boolean;
}

export interface Dialogs {
  alert(request: AlertRequest): void;
  toast(text: string, long?: boolean): void;
  /** Asks for confirmation before the app is closed or reloaded, until the returned function is called. */
  askBeforeLeaving(): () => void;
}

export function showAlert(
  title: string,
  message?: string,
  buttons?: readonly AlertButton[],
  options?: { dismissable?: boolean },
): void {
  phone().dialogs.alert({ title, message, buttons, ...options });
}

export function showToast(text: string, long = false): void {
  phone().dialogs.toast(text, long);
}

/** For work that must not be interrupted: anyone who leaves the app meanwhile is asked first. */
export async function heldOpen<T>(work: () => Promise<T>): Promise<T> {
  const letGo = phone().dialogs.askBeforeLeaving();
  try {
    return await work();
  } finally {
    letGo();
  }
}
