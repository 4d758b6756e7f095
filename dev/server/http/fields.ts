import { Refusal } from "./refusal";

/** Rules for what players choose themselves. Each throws the text that the form shows. */

export function checkUsername(username: string): void {
  if (!/^[A-Za-z0-9_]{3,16}$/.test(username))
    throw new Refusal(
      400,
      "Kullanıcı adı 3-16 karakter olmalı; yalnız İngilizce harf (ç, ğ, ı, ö, ş, ü olmaz), rakam ve _ kullan.",
    );
}

export function checkPassword(password: string): void {
  if (password.length < 6) throw new Refusal(400, "Şifre en az 6 karakter olmalı.");
}

export function checkEmail(email: string): void {
  if (!/^[^\s@,;<>"]+@[^\s@,;<>"]+\.[^\s@,;<>"]{2,}$/.test(email))
    throw new Refusal(400, "Geçerli bir e-posta adresi yaz.");
}

export function checkCharacterName(name: string): void {
  if (!/^[A-Za-zÇĞİÖŞÜçğıöşü][A-Za-zÇĞİÖŞÜçğıöşü0-9]{1,15}$/.test(name))
    throw new Refusal(400, "Karakter adı 2-16 harf ya da rakamdan oluşmalı ve harfle başlamalı.");
}
