import { useState } from 'react';
import { picture } from '../../common/picture.ts';

type Props = {
  /** An empty address stands for the default picture. Without one the place stays blank until the picture is known. */
  address?: string;
  className?: string;
};

/** The picture of a project or document, or the default one where it can't be loaded. */
export function Thumbnail({ address, className }: Props) {
  const [lost, setLost] = useState('');
  if (address === undefined) return <span className={className} />;
  return (
    <img
      className={className}
      src={address && address !== lost ? address : picture('moren1.png')}
      onError={() => setLost(address)}
      alt=""
      loading="lazy"
      decoding="async"
    />
  );
}
