import { picture } from '../../common/picture.ts';

type Props = {
  /** An empty address stands for the default picture. Without one the place stays blank until the picture is known. */
  address?: string;
  className?: string;
};

/** The picture of a project or document. */
export function Thumbnail({ address, className }: Props) {
  if (address === undefined) return <span className={className} />;
  return (
    <img
      className={className}
      src={address || picture('moren1.png')}
      alt=""
      loading="lazy"
      decoding="async"
    />
  );
}
