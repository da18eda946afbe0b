import { phone } from './phone.ts';

export interface AlertButton {
  text: string;
  style?: 'default' | 'cancel' | 'destructive';
  onPress?: () => void;
}

export interface AlertRequest {
  title: string;
  message?: string;
  /** None: a single "OK". */
  buttons?: readonly AlertButton[];
  /** False: a tap outside, Escape and Back don't close it. */
  dismissable?: boolean;
}

export interface Dialogs {
  alert(request: AlertRequest): void;
  toast(text: string, long?: boolean): void;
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
