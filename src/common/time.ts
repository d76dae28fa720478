export type ServiceTime = number | string | Date;

export function getStampTime(value: ServiceTime): Date {
  return new Date(value);
}

export function getFormatTime(value: ServiceTime): string {
  const date = getStampTime(value);
  const two = (part: number) => String(part).padStart(2, '0');
  const day = [date.getFullYear(), two(date.getMonth() + 1), two(date.getDate())].join('-');
  return `${day} ${[date.getHours(), date.getMinutes(), date.getSeconds()].map(two).join(':')}`;
}
