export function blockDevice(_phone?: string): void {}
